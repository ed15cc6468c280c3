#pragma once
// The two connections on which the robot reports. Both work alike: packets of up to 16 records,
// and "RDY " from us when a packet has been dealt with.

#include "linkserver/robot/robot_channel.h"

class ReportSocket : public RobotChannel {
public:
    /// Asks for the next packet.
    int SendReady() { return send(ByteWriter().tag("RDY ").u32(1).data()); }
    size_t receive(Bytes bytes) override;
    /// From inside an event `readOn` handles the next packet, if it has come. Possible after the
    /// last record of a packet, because the robot has been asked for the next one by then.
    bool canReadOn() const { return left_ == 0; }

protected:
    ReportSocket(uint32_t tag, size_t recordSize) : tag_(tag), recordSize_(recordSize) {}
    virtual void record(Bytes bytes) = 0;

private:
    uint32_t tag_;
    size_t recordSize_;
    uint32_t left_ = 0; ///< records of the packet that are still to come
};

class CMessageSocket : public ReportSocket {
public:
    class Events {
    public:
        virtual void OnMessage(const MESSAGE_RECORD& record) = 0;
        virtual void OnMessageSocketLost() = 0;

    protected:
        ~Events() = default;
    };

    explicit CMessageSocket(Events& events)
        : ReportSocket(tagOf("MSGP"), sizeof(MESSAGE_RECORD)), events_(events) {}

private:
    void record(Bytes bytes) override {
        events_.OnMessage(ByteReader(bytes).value<MESSAGE_RECORD>());
    }
    void lost(int error) override { events_.OnMessageSocketLost(); }

    Events& events_;
};

class CSemanticsInSocket : public ReportSocket {
public:
    class Events {
    public:
        virtual void OnSemantics(const SEMANTICS_RECORD& record) = 0;
        virtual void OnSemanticsSocketLost() = 0;

    protected:
        ~Events() = default;
    };

    explicit CSemanticsInSocket(Events& events)
        : ReportSocket(tagOf("SEMP"), sizeof(SEMANTICS_RECORD)), events_(events) {}

private:
    void record(Bytes bytes) override {
        events_.OnSemantics(ByteReader(bytes).value<SEMANTICS_RECORD>());
    }
    void lost(int error) override { events_.OnSemanticsSocketLost(); }

    Events& events_;
};

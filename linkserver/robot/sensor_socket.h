#pragma once
// The stream of the robot's sensor values.

#include <string>
#include <vector>

#include "linkserver/robot/robot_channel.h"

class CSensorSocket : public RobotChannel {
public:
    class Events {
    public:
        /// The robot has switched sensors on (mode 1) or off.
        virtual void OnSensorReport(uint32_t mode, const std::vector<uint32_t>& ids) = 0;
        virtual void OnSensorData(const std::vector<SENSOR_DATA_RECORD>& records) = 0;
        /// Three words of each part, up to seven parts.
        virtual void OnStructure(const std::vector<int>& words) = 0;
        /// Bad bytes or a broken connection.
        virtual void OnSensorError(int error) = 0;
        /// The robot has closed it.
        virtual void OnSensorSocketClosed() = 0;

    protected:
        ~Events() = default;
    };

    static constexpr int kTooMany = -22;
    static constexpr int kBadPacket = -25;

    explicit CSensorSocket(Events& events) : events_(events) {}

    /// Up to 16 at a time.
    int SendConnect(const std::vector<std::string>& locators);
    int SendDisconnect(const std::vector<uint32_t>& ids);
    /// Nothing while an earlier message is still on its way.
    int SendReady(uint32_t skipRate);

    size_t receive(Bytes bytes) override;

private:
    void lost(int error) override;

    Events& events_;
};

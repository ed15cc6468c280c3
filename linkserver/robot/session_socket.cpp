#include "linkserver/robot/session_socket.h"

#include <algorithm>
#include <cstring>

#include "protocol/wire/login_digest.h"

namespace {

constexpr size_t kLongestPayload = 1016;
constexpr size_t kProductSize = 33;
constexpr size_t kChallengeHead = 12;
constexpr int kMostChallenge = 48;
constexpr int kAnswerLimitMs = 60'000; // a robot that vanished without a word

std::array<uint8_t, 8> padded(std::string_view text) {
    std::array<uint8_t, 8> out{};
    std::copy_n(text.begin(), std::min(text.size(), out.size()), out.begin());
    return out;
}

/// Of a frame from the robot; the counts are wide enough for any number on the wire.
uint64_t payloadSize(uint32_t tag, uint64_t count) {
    switch (tag) {
    case tagOf("PINF"):
    case tagOf("ATCH"):
        return count;
    case tagOf("RQOI"):
    case tagOf("ATRS"):
    case tagOf("KAST"):
        return 0;
    case tagOf("SVRR"):
        return count * sizeof(SERVICE_OPEN_RECORD);
    case tagOf("SVST"):
        return count * sizeof(SERVICE_QUERY_RECORD) + 4;
    }
    return UINT64_MAX;
}

} // namespace

ServiceClass serviceClassOf(const SERVICE_ID& id) {
    if (id.zero1 || id.zero2)
        return kUnknownService;
    switch (id.kind) {
    case 1:
        return id.sub == 0 ? kUpload : kUnknownService;
    case 2:
        return id.sub <= 4 ? kBaseServices : kUnknownService;
    case 3:
        return id.sub == 0 ? kImage : kUnknownService;
    case 4:
        return id.sub <= 1 ? kMicrophone : id.sub <= 3 ? kSpeaker : kUnknownService;
    case 6:
        return id.sub == 0 ? kSensors : kUnknownService;
    }
    return kUnknownService;
}

CSessionSocket::CSessionSocket(Events& events, const RobotValues& values)
    : events_(events), values_(values) {}

int CSessionSocket::ConnectToRobot(const platform::Endpoint& robot) {
    auto socket = std::make_unique<platform::TcpSocket>();
    const int error = socket->connect(robot);
    if (error == 0) {
        socket->setAnswerLimit(kAnswerLimitMs);
        attach(std::move(socket));
    }
    return error;
}

void CSessionSocket::connected(int error) {
    events_.OnConnected(error);
}

void CSessionSocket::lost(int error) {
    if (error != 0 && state_ != State::Idle)
        reportError(error);
    else
        events_.OnSessionLost();
}

// --- sending -----------------------------------------------------------------------------------

int CSessionSocket::SendOwnerInfo(std::string_view userId, std::string_view password) {
    userId_ = padded(userId);
    password_ = padded(password);
    ownerInfoSent_ = true;
    state_ = State::Login;
    return send(ByteWriter().tag("OINF").u32(8).bytes(userId_).data());
}

int CSessionSocket::SendKeepAlive(uint32_t seconds) {
    return send(ByteWriter().tag("KPAL").u32(seconds).data());
}

template <class Record>
int CSessionSocket::sendBatch(List<Record>& list, uint32_t tag, size_t recordSize) {
    const size_t batch = std::min<size_t>(list.count - list.sent, kMostRecords);
    ByteWriter out;
    out.u32(tag).u32(uint32_t(batch));
    for (size_t i = 0; i < batch; ++i) {
        const auto* record = reinterpret_cast<const uint8_t*>(&list.records[list.sent++]);
        out.bytes({record, recordSize});
    }
    return send(out.data());
}

int CSessionSocket::sendQueries() {
    return sendBatch(queries_.back(), tagOf("LUSV"), sizeof(SERVICE_ID));
}

int CSessionSocket::sendRequests() {
    const uint32_t tag = state_ == State::Close ? tagOf("CLSV") : tagOf("OPSV");
    return sendBatch(requests_.back(), tag, kServiceOpenSent);
}

int CSessionSocket::ListServices(SERVICE_QUERY_RECORD* records, size_t count) {
    std::erase_if(queries_, [=](const auto& list) { return list.records == records; });
    for (size_t i = 0; i < count; ++i)
        records[i].status = kPending;
    queries_.push_back({records, count, 0});
    state_ = State::Query;
    return sendQueries();
}

int CSessionSocket::RequestServices(Request request, SERVICE_OPEN_RECORD* records, size_t count) {
    std::erase_if(requests_, [=](const auto& list) { return list.records == records; });
    for (size_t i = 0; i < count; ++i)
        records[i].status = kPending;
    requests_.push_back({records, count, 0});
    state_ = request == Request::Open ? State::Open : State::Close;
    return sendRequests();
}

// --- receiving ---------------------------------------------------------------------------------

size_t CSessionSocket::receive(Bytes bytes) {
    ByteReader in(bytes);
    const auto header = in.value<SESSION_FRAME_HEADER>();
    if (!in.ok())
        return 0;
    const uint64_t size = payloadSize(header.tag, header.count);
    if (size > kLongestPayload) {
        reportError(kBadFrame);
        return bytes.size();
    }
    const Bytes payload = in.bytes(size_t(size));
    if (!in.ok())
        return 0;
    if (const int error = dispatch(header.tag, header.count, payload)) {
        reportError(error);
        return bytes.size();
    }
    return sizeof header + payload.size();
}

void CSessionSocket::reportError(int error) {
    switch (state_) {
    case State::Login:
        return events_.OnLoginResult(error);
    case State::Query:
        return events_.OnServiceStatus(error, kBaseServices);
    case State::Open:
    case State::Close:
        return events_.OnServiceOpenResult(error, kBaseServices);
    case State::Idle:
        return events_.OnOwnerInfoRequest(error);
    }
}

int CSessionSocket::dispatch(uint32_t tag, uint32_t count, Bytes payload) {
    switch (tag) {
    case tagOf("RQOI"):
        events_.OnOwnerInfoRequest(0);
        return 0;
    case tagOf("ATCH"):
        return answerChallenge(payload);
    case tagOf("ATRS"): {
        constexpr int kResults[] = {0, kLoginRefused, kWrongAddress, kWrongLogin, kUnknownUser};
        events_.OnLoginResult(count < std::size(kResults) ? kResults[count] : kLoginRefused);
        return 0;
    }
    case tagOf("KAST"):
        events_.OnKeepAlive(count);
        return 0;
    case tagOf("PINF"):
        if (payload.size() < kProductSize)
            return kBadFrame;
        events_.OnProductInfo(payload.data(), payload.data() + 16);
        return 0;
    case tagOf("SVST"):
        return serviceStatus(count, payload);
    case tagOf("SVRR"):
        return serviceOpened(count, payload);
    }
    return kBadFrame;
}

int CSessionSocket::answerChallenge(Bytes payload) {
    enum Identity { Default = 0, Owner = 1 };
    ByteReader in(payload);
    const uint32_t number = in.u32();
    const uint16_t refuse = in.u16(), identity = in.u16();
    const uint16_t offset = in.u16();
    const int length = std::min<int>(in.u16(), kMostChallenge);
    if (!in.ok() || kChallengeHead + offset + size_t(length) > payload.size())
        return kBadFrame;
    state_ = State::Login;

    const Bytes area = payload.subspan(kChallengeHead);
    const bool knowsOwner = ownerInfoSent_ && area.size() >= userId_.size() &&
                            std::equal(userId_.begin(), userId_.end(), area.begin());
    const uint8_t* key = nullptr;
    if (refuse == 0 && identity == Default)
        key = values_.loginKey.data();
    else if (refuse == 0 && identity == Owner && knowsOwner)
        key = password_.data();
    uint8_t digest[16] = {};
    if (key)
        LoginDigest(values_, key, 8, area.data() + offset, length, digest);
    return send(ByteWriter().tag("ATRP").u32(24).u32(number).u32(key ? 0 : 1).put(digest).data());
}

int CSessionSocket::serviceStatus(uint32_t count, Bytes payload) {
    ByteReader in(payload);
    in.u32();
    bool matched = false;
    int firstClass = kUnknownService;
    for (uint32_t i = 0; i < count; ++i) {
        const auto answer = in.value<SERVICE_QUERY_RECORD>();
        if (i == 0)
            firstClass = serviceClassOf(answer.id);
        for (auto& list : queries_)
            for (size_t r = 0; r < list.sent; ++r)
                if (list.records[r].id == answer.id && list.records[r].status == kPending) {
                    list.records[r].status = answer.status;
                    matched = true;
                }
    }
    if (matched)
        events_.OnServiceStatus(0, firstClass);
    else if (!queries_.empty() && queries_.back().sent < queries_.back().count)
        return sendQueries();
    return 0;
}

int CSessionSocket::serviceOpened(uint32_t count, Bytes payload) {
    ByteReader in(payload);
    bool matched = false;
    int firstClass = kUnknownService;
    for (uint32_t i = 0; i < count; ++i) {
        const auto answer = in.value<SERVICE_OPEN_RECORD>();
        if (i == 0)
            firstClass = serviceClassOf(answer.id);
        for (auto& list : requests_)
            for (size_t r = 0; r < list.sent; ++r) {
                SERVICE_OPEN_RECORD& record = list.records[r];
                if (record.id == answer.id && record.address == answer.address &&
                    record.port == answer.port && record.status == kPending) {
                    record.status = answer.status;
                    matched = true;
                }
            }
    }
    if (matched)
        events_.OnServiceOpenResult(0, firstClass);
    else if (!requests_.empty() && requests_.back().sent < requests_.back().count)
        return sendRequests();
    return 0;
}

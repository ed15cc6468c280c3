#include "standin/services.h"

#include <cstdio>
#include <utility>

#include "partinfo/part_table.h"

namespace standin {
namespace {

constexpr int kFirstStreamId = 1000; // ids of the stream are the robot's own
constexpr int kMsPerSkip = 20;

} // namespace

// --- sensors -----------------------------------------------------------------------------------

SensorStream::SensorStream(Pet& pet, int descriptor)
    : pet_(pet), stream_(pet.loop, descriptor, pet.script.pacing) {
    stream_.onBytes = [this](Bytes bytes) { return packet(bytes); };
    const auto words = partinfo::structure();
    ByteWriter out;
    out.tag("STRD").u32(uint32_t(words.size() / 3));
    for (size_t i = 0; i < words.size(); i += 3)
        out.u16(words[i]).u16(words[i + 1]).u16(words[i + 2]).u16(0);
    stream_.send(out.data());
}

size_t SensorStream::packet(Bytes bytes) {
    ByteReader in(bytes);
    const auto header = in.value<SESSION_FRAME_HEADER>();
    if (!in.ok())
        return 0;
    if (header.tag == tagOf("SRDY")) {
        if (std::exchange(skip_, header.count) != header.count)
            pet_.note("sensors skip=" + std::to_string(skip_));
        if (!std::exchange(sending_, true))
            pet_.loop.post(
                [this, alive = std::weak_ptr(alive_)] {
                    if (alive.lock())
                        sendData();
                },
                Milliseconds(header.count * kMsPerSkip));
        return 8;
    }
    const uint32_t mode = in.u32();
    const size_t size = 12 + size_t(header.count) * (mode == 1 ? kSensorLocatorSize : 4);
    if (bytes.size() < size)
        return 0;
    ByteWriter answer;
    answer.tag("SRES").u32(header.count).u32(mode);
    for (uint32_t i = 0; i < header.count; ++i) {
        if (mode != 1) {
            const uint32_t id = in.u32();
            std::erase(chosen_, int(id) - kFirstStreamId);
            answer.u32(id);
            continue;
        }
        const Bytes text = in.bytes(kSensorLocatorSize);
        const std::string locator(reinterpret_cast<const char*>(text.data()));
        int id = 0;
        for (const auto& sensor : partinfo::sensors()) {
            if (locator == sensor.locator)
                break;
            ++id;
        }
        chosen_.push_back(id);
        answer.u32(uint32_t(kFirstStreamId + id));
    }
    stream_.send(answer.data());
    return size;
}

void SensorStream::sendData() {
    sending_ = false;
    if (chosen_.empty())
        return;
    const auto values = pet_.senses.sensorValues();
    ByteWriter out;
    out.tag("SDAT").u32(uint32_t(chosen_.size())).u32(0);
    for (const int id : chosen_) {
        SENSOR_DATA_RECORD record{uint32_t(kFirstStreamId + id), 0, 0, 0, 0, 0};
        if (id < int(values.size()))
            record.value = uint32_t(values[size_t(id)]);
        if (id == partinfo::kSoundDirection)
            record.a = 90, record.b = 1, record.c = 7;
        out.put(record);
    }
    stream_.send(out.data());
}

// --- upload ------------------------------------------------------------------------------------

UploadStream::UploadStream(Pet& pet, int descriptor)
    : pet_(pet), control_(pet.loop, descriptor, pet.script.pacing) {
    control_.onBytes = [this](Bytes bytes) { return line(bytes); };
    control_.send("220 ready\r\n");
}

size_t UploadStream::line(Bytes bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const size_t end = text.find("\r\n");
    if (end == text.npos)
        return 0;
    const std::string whole(text.substr(0, end));
    const size_t space = whole.find(' ');
    obey(whole.substr(0, space), space == whole.npos ? "" : whole.substr(space + 1));
    return end + 2;
}

void UploadStream::obey(const std::string& verb, const std::string& argument) {
    if (verb == "USER") {
        control_.send("331 password?\r\n");
    } else if (verb == "PASS") {
        const bool known = argument == pet_.options.values.uploadAccount;
        control_.send(known ? "333 mode?\r\n" : "530 unknown\r\n");
    } else if (verb == "FTPMODE") {
        control_.send("230 welcome\r\n");
    } else if (verb == "TYPE") {
        control_.send("200 fine\r\n");
    } else if (verb == "PORT") {
        unsigned n[6] = {};
        const int got =
            sscanf(argument.c_str(), "%u,%u,%u,%u,%u,%u", &n[0], &n[1], &n[2], &n[3], &n[4], &n[5]);
        dataAddress_ = n[0] << 24 | n[1] << 16 | n[2] << 8 | n[3];
        dataPort_ = uint16_t(n[4] << 8 | n[5]);
        control_.send(got == 6 ? "200 fine\r\n" : "500 what?\r\n");
    } else if (verb == "STOR") {
        receive(argument);
    } else if (verb == "XMKD" || verb == "EXTRACT") {
        control_.send("250 done\r\n");
    } else if (verb == "REPLACE") {
        control_.send("200 fine\r\n");
    } else if (verb == "QUIT") {
        control_.send("221 bye\r\n");
        control_.finish();
    } else {
        control_.send("500 what?\r\n");
    }
}

void UploadStream::receive(const std::string& name) {
    const int descriptor = connectFrom(pet_.options.address, dataAddress_, dataPort_);
    if (descriptor < 0) {
        control_.send("426 no way\r\n");
        return;
    }
    file_.clear();
    data_ = std::make_unique<Stream>(pet_.loop, descriptor, pet_.script.pacing);
    data_->onBytes = [this](Bytes bytes) {
        file_.insert(file_.end(), bytes.begin(), bytes.end());
        return bytes.size();
    };
    data_->onClosed = [this, name] {
        pet_.note("upload " + name);
        if (pet_.options.keepsRecord)
            pet_.seen.files[name] = file_;
        file_ = {};
        control_.send("226 stored\r\n");
    };
    control_.send("150 send it\r\n");
}

} // namespace standin

#pragma once
// The robot's optional TCP services: the sensor stream and the upload of files.

#include "standin/link.h"

namespace standin {

class SensorStream {
public:
    SensorStream(Pet& pet, int descriptor);

private:
    size_t packet(Bytes bytes);
    void sendData();

    Pet& pet_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    Stream stream_;
    std::vector<int> chosen_; ///< sensor ids of the part table
    uint32_t skip_ = 0;       ///< as last asked for
    bool sending_ = false;    ///< one packet is on its way for all "SRDY" that came
};

class UploadStream {
public:
    UploadStream(Pet& pet, int descriptor);

private:
    size_t line(Bytes bytes);
    void obey(const std::string& verb, const std::string& argument);
    void receive(const std::string& name);

    Pet& pet_;
    Stream control_;
    uint32_t dataAddress_ = 0;
    uint16_t dataPort_ = 0;
    std::unique_ptr<Stream> data_;
    std::vector<uint8_t> file_;
};

} // namespace standin

#pragma once
// A radio station on this machine that can fall silent.

#include "tests/support/http_server.h"

class Radio {
public:
    /// Sends `sound`, but holds back what lies behind `silentFrom` until `goOn`.
    Radio(std::string sound, size_t silentFrom)
        : sound_(std::move(sound)), silentFrom_(silentFrom) {}
    ~Radio() {
        isEnding_ = true;
        goOn();
    }
    std::string address() const { return server_.address("/live"); }
    bool isSilent() const { return isSilent_; }
    void goOn() {
        mayGoOn_ = true;
        mayGoOn_.notify_all();
    }

private:
    std::string serve(const HttpServer::Request& request) {
        request.send("HTTP/1.0 200 OK\r\nContent-Type: audio/mpeg\r\n\r\n");
        request.send(sound_.substr(0, silentFrom_));
        isSilent_ = true;
        mayGoOn_.wait(false);
        return isEnding_ ? "" : sound_.substr(silentFrom_);
    }

    std::string sound_;
    size_t silentFrom_;
    std::atomic<bool> isSilent_ = false, mayGoOn_ = false, isEnding_ = false;
    HttpServer server_{[this](const HttpServer::Request& request) { return serve(request); }};
};

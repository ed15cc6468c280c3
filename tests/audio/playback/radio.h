#pragma once
// A radio station on this machine that can fall silent.

#include <arpa/inet.h>
#include <atomic>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

class Radio {
public:
    /// Sends `sound`, but holds back what lies behind `silentFrom` until `goOn`.
    Radio(std::string sound, size_t silentFrom)
        : sound_(std::move(sound)), silentFrom_(silentFrom) {
        listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 4);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        address_ = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/live";
        thread_ = std::thread([this] { serve(); });
    }
    ~Radio() {
        isEnding_ = true;
        goOn();
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    const std::string& address() const { return address_; }
    bool isSilent() const { return isSilent_; }
    void goOn() {
        mayGoOn_ = true;
        mayGoOn_.notify_all();
    }

private:
    void serve() {
        for (int peer; (peer = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;
             close(peer)) {
            char request[4096];
            if (recv(peer, request, sizeof request, 0) <= 0)
                continue; // only looked whether somebody is there
            put(peer, "HTTP/1.0 200 OK\r\nContent-Type: audio/mpeg\r\n\r\n");
            put(peer, sound_.substr(0, silentFrom_));
            isSilent_ = true;
            mayGoOn_.wait(false);
            if (!isEnding_)
                put(peer, sound_.substr(silentFrom_));
        }
    }
    static void put(int peer, const std::string& bytes) {
        for (size_t sent = 0; sent < bytes.size();) {
            const ssize_t count = send(peer, &bytes[sent], bytes.size() - sent, MSG_NOSIGNAL);
            if (count <= 0)
                return;
            sent += size_t(count);
        }
    }

    std::string sound_, address_;
    size_t silentFrom_;
    int listener_ = -1;
    std::atomic<bool> isSilent_ = false, mayGoOn_ = false, isEnding_ = false;
    std::thread thread_;
};

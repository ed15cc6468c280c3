#pragma once
// A small web server on this machine for tests of everything that downloads.

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <list>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

class HttpServer {
public:
    struct Request {
        std::string line;    ///< "GET /path HTTP/1.1"
        std::string headers; ///< all lines as they came
        std::string body;
        bool has(const std::string& text) const { return headers.find(text) != std::string::npos; }
    };
    /// Gives the whole answer, from the status line on. The connection is closed after it.
    using Handler = std::function<std::string(const Request&)>;

    explicit HttpServer(Handler handler) : handler_(std::move(handler)) {
        listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 16);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port_ = ntohs(address.sin_port);
        accepting_ = std::thread([this] { accept(); });
    }
    ~HttpServer() {
        stop_ = true;
        shutdown(listener_, SHUT_RDWR);
        accepting_.join();
        for (std::thread& thread : serving_)
            thread.join();
        close(listener_);
    }

    std::string address(const std::string& path = "/",
                        const std::string& host = "127.0.0.1") const {
        return "http://" + host + ":" + std::to_string(port_) + path;
    }
    /// For handlers that take their time.
    bool isStopping() const { return stop_; }

    static std::string answer(const std::string& body, const std::string& status = "200 OK",
                              const std::string& headers = "") {
        return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
               "\r\nConnection: close\r\n" + headers + "\r\n" + body;
    }

private:
    void accept() {
        for (;;) {
            const int peer = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
            if (peer < 0)
                return;
            serving_.emplace_back([this, peer] { serve(peer); });
        }
    }

    void serve(int peer) {
        std::string data;
        char block[4096];
        size_t headerEnd = data.npos, length = 0;
        while (headerEnd == data.npos || data.size() < headerEnd + 4 + length) {
            const ssize_t count = recv(peer, block, sizeof block, 0);
            if (count <= 0)
                break;
            data.append(block, size_t(count));
            headerEnd = data.find("\r\n\r\n");
            const size_t field = data.find("Content-Length: ");
            if (field < headerEnd)
                length = std::stoul(data.substr(field + 16));
        }
        if (headerEnd != data.npos) {
            const size_t lineEnd = data.find("\r\n");
            const std::string reply =
                handler_({data.substr(0, lineEnd), data.substr(lineEnd + 2, headerEnd - lineEnd),
                          data.substr(headerEnd + 4)});
            for (size_t sent = 0; sent < reply.size();) {
                const ssize_t count =
                    send(peer, reply.data() + sent, reply.size() - sent, MSG_NOSIGNAL);
                if (count <= 0)
                    break;
                sent += size_t(count);
            }
        }
        close(peer);
    }

    Handler handler_;
    int listener_ = -1;
    int port_ = 0;
    std::atomic<bool> stop_ = false;
    std::list<std::thread> serving_;
    std::thread accepting_;
};

#pragma once
// A small web server on this machine for tests of everything that downloads.

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <netinet/in.h>
#include <set>
#include <stdexcept>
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
        /// "/path?query"
        std::string path() const {
            const size_t start = line.find(' ') + 1;
            return line.substr(start, line.find(' ', start) - start);
        }
        /// For streams and slow answers: bytes that go before what the handler returns. False when
        /// the other side has left or the server stops.
        bool send(std::string_view bytes) const {
            while (!bytes.empty()) {
                const ssize_t count = ::send(peer, bytes.data(), bytes.size(), MSG_NOSIGNAL);
                if (count <= 0)
                    return false;
                bytes.remove_prefix(size_t(count));
            }
            return true;
        }
        /// Silence, until the other side leaves or the server stops.
        void staySilent() const {
            for (char byte; recv(peer, &byte, 1, 0) > 0;) {
            }
        }

        int peer = -1;
    };
    /// Gives the whole answer, from the status line on. The connection is closed after it.
    using Handler = std::function<std::string(const Request&)>;

    /// Each request is served on a thread of its own. `host` is a loopback address; port 0 is any.
    explicit HttpServer(Handler handler, const std::string& host = "127.0.0.1", int port = 0)
        : handler_(std::move(handler)), host_(host) {
        listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = inet_addr(host.c_str());
        address.sin_port = htons(uint16_t(port));
        const int yes = 1;
        setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        socklen_t size = sizeof address;
        if (bind(listener_, reinterpret_cast<sockaddr*>(&address), size) != 0)
            throw std::runtime_error("no web server on " + host);
        listen(listener_, 64);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port_ = ntohs(address.sin_port);
        accepting_ = std::thread([this] { accept(); });
    }
    ~HttpServer() {
        stop_ = true;
        shutdown(listener_, SHUT_RDWR);
        accepting_.join();
        {
            const std::scoped_lock lock(mutex_);
            for (const int peer : peers_)
                shutdown(peer, SHUT_RDWR);
        }
        for (std::thread& thread : serving_)
            thread.join();
        close(listener_);
    }

    /// `host`: another name under which the server shall be asked.
    std::string address(const std::string& path = "/", const std::string& host = {}) const {
        return "http://" + (host.empty() ? host_ : host) + ":" + std::to_string(port_) + path;
    }
    int port() const { return port_; }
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
            const std::scoped_lock lock(mutex_);
            peers_.insert(peer);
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
            const Request request{data.substr(0, lineEnd),
                                  data.substr(lineEnd + 2, headerEnd - lineEnd),
                                  data.substr(headerEnd + 4), peer};
            request.send(handler_(request));
        }
        const std::scoped_lock lock(mutex_);
        peers_.erase(peer);
        close(peer);
    }

    Handler handler_;
    std::string host_;
    std::mutex mutex_;
    std::set<int> peers_;
    int listener_ = -1;
    int port_ = 0;
    std::atomic<bool> stop_ = false;
    std::list<std::thread> serving_;
    std::thread accepting_;
};

#include "platform/core/channel.h"

#include <algorithm>
#include <cerrno>
#include <cstddef>
#include <cstring>
#include <fcntl.h>
#include <string>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace platform {

namespace {

constexpr size_t kLargestInline = 32 * 1024; ///< longer data travel as a file in memory
constexpr size_t kLargestData = 256 * 1024 * 1024;
constexpr size_t kMostKept = 10'000;

/// Session folders may be deeper than a socket address is long, so the address goes through the
/// open folder.
struct Address {
    explicit Address(const std::string& path) {
        const size_t slash = path.rfind('/');
        folder = open(path.substr(0, slash).c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
        address.sun_family = AF_UNIX;
        snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/%s", folder,
                 path.c_str() + slash + 1);
    }
    ~Address() {
        if (folder >= 0)
            close(folder);
    }
    const sockaddr* get() const { return reinterpret_cast<const sockaddr*>(&address); }

    int folder;
    sockaddr_un address = {};
};

bool isOwnUser(int socket) {
    ucred peer;
    socklen_t length = sizeof peer;
    return getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &peer, &length) == 0 &&
           peer.uid == geteuid();
}

int makeFileOf(const void* data, size_t size) {
    const int file = memfd_create("message", MFD_CLOEXEC);
    if (file < 0)
        return -1;
    for (size_t done = 0; done < size;) {
        const ssize_t n = write(file, static_cast<const char*>(data) + done, size - done);
        if (n <= 0) {
            close(file);
            return -1;
        }
        done += size_t(n);
    }
    return file;
}

bool readFile(int file, std::vector<char>* data, size_t size) {
    data->resize(size);
    for (size_t done = 0; done < size;) {
        const ssize_t n = pread(file, data->data() + done, size - done, off_t(done));
        if (n <= 0)
            return false;
        done += size_t(n);
    }
    return true;
}

} // namespace

Channel::~Channel() {
    close(socket_);
}

std::unique_ptr<Channel> Channel::connect(const std::string& path) {
    const int socket = ::socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (socket < 0)
        return nullptr;
    auto result = std::make_unique<Channel>(socket);
    const Address address(path);
    if (::connect(socket, address.get(), sizeof(sockaddr_un)) != 0 || !isOwnUser(socket))
        return nullptr;
    return result;
}

Channel::Sent Channel::trySend(const Packet& packet, const void* data) {
    iovec parts[2] = {{const_cast<Packet*>(&packet), sizeof packet},
                      {const_cast<void*>(data), packet.dataSize}};
    msghdr header = {};
    header.msg_iov = parts;
    header.msg_iovlen = packet.dataSize ? 2 : 1;

    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
    int file = -1;
    if (packet.dataSize > kLargestInline) {
        file = makeFileOf(data, packet.dataSize);
        if (file < 0)
            return Sent::Never;
        header.msg_iovlen = 1;
        header.msg_control = control;
        header.msg_controllen = sizeof control;
        cmsghdr* part = CMSG_FIRSTHDR(&header);
        part->cmsg_level = SOL_SOCKET;
        part->cmsg_type = SCM_RIGHTS;
        part->cmsg_len = CMSG_LEN(sizeof(int));
        std::memcpy(CMSG_DATA(part), &file, sizeof file);
    }
    const ssize_t sent = sendmsg(socket_, &header, MSG_NOSIGNAL | MSG_DONTWAIT);
    const int error = errno;
    if (file >= 0)
        close(file);
    if (sent >= 0)
        return Sent::Yes;
    return error == EAGAIN || error == ENOBUFS || error == EINTR ? Sent::Later : Sent::Never;
}

bool Channel::send(const Packet& packet, const void* data) {
    if (packet.dataSize > kLargestData)
        return false;
    if (kept_.empty()) {
        const Sent sent = trySend(packet, data);
        if (sent != Sent::Later)
            return sent == Sent::Yes;
    }
    if (kept_.size() >= kMostKept)
        return false;
    const char* bytes = static_cast<const char*>(data);
    kept_.emplace_back(packet, std::vector<char>(bytes, bytes + packet.dataSize));
    return true;
}

bool Channel::flush() {
    while (!kept_.empty()) {
        const Sent sent = trySend(kept_.front().first, kept_.front().second.data());
        if (sent != Sent::Yes)
            return sent == Sent::Later;
        kept_.pop_front();
    }
    return true;
}

Channel::Received Channel::receive(Packet* packet, std::vector<char>* data) {
    static thread_local std::vector<char> buffer(kLargestInline);
    iovec parts[2] = {{packet, sizeof *packet}, {buffer.data(), buffer.size()}};
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))];
    msghdr header = {};
    header.msg_iov = parts;
    header.msg_iovlen = 2;
    header.msg_control = control;
    header.msg_controllen = sizeof control;
    ssize_t size = recvmsg(socket_, &header, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
    // A peer that ended with something unread is reported before what it sent itself.
    if (size < 0 && errno == ECONNRESET) {
        header.msg_controllen = sizeof control;
        size = recvmsg(socket_, &header, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
    }
    if (size < 0)
        return errno == EAGAIN || errno == EINTR ? Received::Nothing : Received::Closed;

    int file = -1;
    if (const cmsghdr* part = CMSG_FIRSTHDR(&header); part && part->cmsg_type == SCM_RIGHTS)
        std::memcpy(&file, CMSG_DATA(part), sizeof file);
    const size_t follows = size_t(size) - std::min(size_t(size), sizeof *packet);
    bool isSound = size_t(size) >= sizeof *packet && packet->dataSize <= kLargestData;
    if (isSound && file >= 0)
        isSound = follows == 0 && readFile(file, data, packet->dataSize);
    else if (isSound && (isSound = follows == packet->dataSize))
        data->assign(buffer.data(), buffer.data() + follows);
    if (file >= 0)
        close(file);
    // An empty packet is how the end of the line reads; anything else unsound is no peer of ours.
    return isSound ? Received::Packet : Received::Closed;
}

int listenAt(const std::string& path) {
    const int socket = ::socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (socket < 0)
        return -1;
    const Address address(path);
    if (bind(socket, address.get(), sizeof(sockaddr_un)) != 0 || listen(socket, SOMAXCONN) != 0) {
        close(socket);
        return -1;
    }
    return socket;
}

int acceptFrom(int listener) {
    const int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (socket >= 0 && !isOwnUser(socket)) {
        close(socket);
        return -1;
    }
    return socket;
}

} // namespace platform

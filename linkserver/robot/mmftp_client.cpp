#include "linkserver/robot/mmftp_client.h"

#include <sys/stat.h>

#include <algorithm>
#include <charconv>

namespace {

constexpr size_t kLongestReply = 254;
constexpr size_t kLongestStoreName = 57; // the robot reads lines of 64 bytes,
constexpr size_t kLongestName = 117;     // and of 128 for the other commands
constexpr size_t kPiece = 65536;

/// A name with a line end in it would be a command of its own.
bool isPlainName(const std::string& name, size_t longest) {
    return !name.empty() && name.size() <= longest &&
           std::ranges::none_of(name, [](char c) { return uint8_t(c) < 32 || c == 127; });
}

} // namespace

CMMFTPClient::~CMMFTPClient() {
    endData();
}

int CMMFTPClient::sendLine(const std::string& line) {
    return send({reinterpret_cast<const uint8_t*>((line + "\r\n").data()), line.size() + 2});
}

int CMMFTPClient::Login(const std::string& account, int mode) {
    account_ = account;
    mode_ = mode;
    state_ = State::Idle;
    return sendLine("USER " + account_);
}

int CMMFTPClient::Extract(const std::string& name) {
    return isPlainName(name, kLongestName) ? sendLine("EXTRACT " + name) : kBadName;
}

int CMMFTPClient::MakeFolder(const std::string& name) {
    if (!isPlainName(name, kLongestName))
        return kBadName;
    state_ = State::FolderSent;
    return sendLine("XMKD " + name);
}

int CMMFTPClient::ReplaceOn() {
    state_ = State::ReplaceSent;
    return sendLine("REPLACE ON");
}

void CMMFTPClient::Quit() {
    endData();
    sendLine("QUIT");
}

int CMMFTPClient::Store(const std::string& remoteName, const std::string& localPath) {
    if (!isPlainName(remoteName, kLongestStoreName))
        return kBadName;
    if (state_ >= State::TypeSent && state_ <= State::Transferring)
        return kBusy; // else both files were lost
    endData();
    struct stat about {};
    file_ = std::fopen(localPath.c_str(), "rbe");
    if (!file_ || fstat(fileno(file_), &about) != 0 || !S_ISREG(about.st_mode)) {
        endData();
        return kNoFile;
    }
    left_ = about.st_size;
    remoteName_ = remoteName;
    if (const int error = prepareData())
        return error;
    if (typeSet_)
        return sendPort();
    state_ = State::TypeSent;
    return sendLine("TYPE I");
}

int CMMFTPClient::sendPort() {
    state_ = State::PortSent;
    return sendLine("PORT " + portArgument_);
}

int CMMFTPClient::prepareData() {
    const platform::Endpoint control = local();
    int error = listener_.listen({control.address, dataPort_});
    if (error == platform::kAddressInUse)
        error = listener_.listen({control.address, 0});
    if (error)
        return error;
    const uint32_t robot = peer().address;
    listener_.onAccepted = [this, robot](std::unique_ptr<platform::TcpSocket> socket) {
        if (socket->peer().address != robot)
            return;
        data_ = std::move(socket);
        data_->onSent = [this] { sendMore(); };
        data_->onClosed = [this](int code) { fail(code ? code : platform::kConnectionReset); };
        if (mayBegin_)
            sendMore();
    };
    portArgument_ = platform::addressText(control.address);
    std::ranges::replace(portArgument_, '.', ',');
    portArgument_ +=
        "," + std::to_string(listener_.port() / 256) + "," + std::to_string(listener_.port() % 256);
    return 0;
}

void CMMFTPClient::endData() {
    data_.reset();
    listener_.close();
    mayBegin_ = false;
    if (file_)
        std::fclose(file_);
    file_ = nullptr;
}

/// One piece after the other, as fast as the network takes them; `onSent` comes back here.
void CMMFTPClient::sendMore() {
    const auto self = shared_from_this();
    std::vector<uint8_t> piece;
    while (file_ && data_ && mayBegin_ && !data_->isSending()) {
        if (left_ == 0) {
            std::fclose(file_);
            file_ = nullptr;
            data_.reset(); // the end of the connection is the end of the file
            return;
        }
        piece.resize(size_t(std::min<int64_t>(left_, kPiece)));
        if (std::fread(piece.data(), 1, piece.size(), file_) != piece.size())
            return fail(kShortFile);
        left_ -= int64_t(piece.size());
        if (const int error = data_->send(piece))
            return fail(error);
        events_.OnProgress(int(piece.size()));
    }
}

void CMMFTPClient::fail(int error) {
    const bool transferring = state_ >= State::TypeSent && state_ <= State::FolderSent;
    endData();
    if (transferring)
        events_.OnTransferResult(error);
    else if (state_ == State::Connected || state_ == State::Idle)
        events_.OnUploadLost();
}

void CMMFTPClient::lost(int error) {
    if (error && state_ >= State::TypeSent)
        fail(error);
    else
        events_.OnUploadLost();
}

size_t CMMFTPClient::receive(Bytes bytes) {
    const auto end = std::ranges::find(bytes, uint8_t('\n'));
    if (end == bytes.end()) {
        if (bytes.size() <= kLongestReply)
            return 0;
        fail(kWrongReply);
        return bytes.size();
    }
    const char* text = reinterpret_cast<const char*>(bytes.data());
    int code = 0;
    std::from_chars(text, text + std::min<ptrdiff_t>(3, end - bytes.begin()), code);
    reply(code);
    return size_t(end - bytes.begin()) + 1;
}

void CMMFTPClient::reply(int code) {
    switch (code) {
    case 150:
        if (state_ != State::Transferring)
            return fail(kWrongReply);
        mayBegin_ = true;
        sendMore();
        return;
    case 200:
        if (state_ == State::TypeSent) {
            typeSet_ = true;
            sendPort();
        } else if (state_ == State::PortSent) {
            state_ = State::Transferring;
            sendLine("STOR " + remoteName_);
        } else if (state_ != State::ReplaceSent) {
            fail(kWrongReply);
        }
        return;
    case 220:
        return events_.OnUploadGreeting();
    case 221:
        endData();
        state_ = State::Closed;
        return events_.OnUploadGoodbye();
    case 226:
        if (state_ != State::Transferring)
            return fail(kWrongReply);
        state_ = State::Idle;
        endData();
        return events_.OnTransferResult(0);
    case 230:
        return events_.OnUploadLoggedIn();
    case 250:
        if (state_ != State::Transferring && state_ != State::FolderSent)
            fail(kWrongReply);
        return;
    case 331:
        sendLine("PASS " + account_);
        return;
    case 333:
        sendLine(mode_ == MultiMedia ? "FTPMODE MMFTPMODE" : "FTPMODE FTPMODE");
        return;
    case 426:
    case 450:
    case 451:
    case 500:
    case 503:
    case 530:
    case 553:
        return fail(code);
    }
}

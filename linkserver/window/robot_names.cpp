#include "linkserver/window/robot_names.h"

#include <atomic>
#include <mutex>
#include <thread>

#include "platform/net/http.h"
#include "protocol/link/link_settings.h"

std::string friendlyName(std::string_view description) {
    constexpr std::string_view kStart = "<friendlyName>", kEnd = "</friendlyName>";
    const size_t start = description.find(kStart), end = description.find(kEnd);
    if (start == description.npos || end == description.npos || end < start + kStart.size())
        return {};
    const size_t from = start + kStart.size();
    return std::string(description.substr(from, end - from));
}

struct RobotNames::Question {
    explicit Question(const std::string& host) : thread([this, host] { ask(host); }) {}
    ~Question() {
        progress.cancel = true;
        thread.join();
    }
    void ask(const std::string& host) {
        platform::HttpRequest request;
        request.address = lumex::robotWebAddress(host) + "/KOVA.XML";
        request.route = platform::HttpRoute::Direct;
        request.connectSeconds = request.idleSeconds = 1;
        request.sizeLimit = 65536;
        std::string description;
        const bool answers = platform::fetchToMemory(request, description, &progress).error ==
                             platform::HttpError::None;
        if (answers) {
            const std::lock_guard lock(mutex);
            name = friendlyName(description);
        }
        state = answers ? Answered : Unanswered;
    }

    enum State { Asking, Answered, Unanswered };
    std::atomic<State> state = Asking;
    std::mutex mutex;
    std::string name;
    platform::HttpProgress progress;
    std::thread thread; // last: it uses all of the above
};

RobotNames::~RobotNames() = default;

void RobotNames::forget(const std::string& host) {
    const auto question = questions_.find(host);
    if (question != questions_.end() && question->second->state != Question::Asking)
        questions_.erase(question);
}

std::string RobotNames::nameOf(const std::string& host) {
    auto& question = questions_[host];
    if (!question || question->state == Question::Unanswered)
        question = std::make_shared<Question>(host);
    const std::lock_guard lock(question->mutex);
    return question->name;
}

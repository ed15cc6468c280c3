#include "linkserver/client_list.h"

#include <algorithm>

#include "platform/core/messages.h"
#include "platform/core/process.h"

int ClientList::add(HWND window) {
    for (size_t i = 0; i < clients_.size(); ++i)
        if (clients_[i] && clients_[i]->window == window)
            return int(i);
    Client client{window, 0};
    GetWindowThreadProcessId(window, &client.process);
    if (client.process && windowsOf(client.process).empty())
        watch(client.process);
    auto place = std::ranges::find(clients_, false, &std::optional<Client>::has_value);
    if (place == clients_.end())
        place = clients_.emplace(place);
    *place = client;
    return int(place - clients_.begin());
}

void ClientList::watch(uint32_t process) {
    platform::watchProcess(process, [this, process] { onProcessEnded(process); });
}

void ClientList::remove(HWND window) {
    for (auto& client : clients_)
        if (client && client->window == window)
            client.reset();
}

int ClientList::count() const {
    return int(std::ranges::count(clients_, true, &std::optional<Client>::has_value));
}

bool ClientList::has(HWND window) const {
    const auto all = windows();
    return std::ranges::find(all, window) != all.end();
}

std::vector<HWND> ClientList::windows() const {
    std::vector<HWND> out;
    for (const auto& client : clients_)
        if (client)
            out.push_back(client->window);
    return out;
}

std::vector<HWND> ClientList::windowsOf(uint32_t process) const {
    std::vector<HWND> out;
    for (const auto& client : clients_)
        if (client && client->process == process)
            out.push_back(client->window);
    return out;
}

HWND ClientList::answered(int index) {
    if (index < 0 || size_t(index) >= clients_.size() || !clients_[size_t(index)])
        return 0;
    clients_[size_t(index)]->answered = true;
    return clients_[size_t(index)]->window;
}

std::vector<HWND> ClientList::nextRound() {
    constexpr int kMostMissed = 3;
    std::vector<HWND> givenUp;
    for (auto& client : clients_) {
        if (!client)
            continue;
        client->missed = client->answered ? 0 : client->missed + 1;
        client->answered = false;
        if (client->missed > kMostMissed)
            givenUp.push_back(client->window);
    }
    return givenUp;
}

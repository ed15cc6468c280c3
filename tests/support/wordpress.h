#pragma once

#include "tests/support/programs.h"

#include <optional>

/// A real weblog on this machine, newly installed, for as long as this object lives. It takes some
/// seconds to start, and needs the unpacked package: for tests with the label "full".
class WordPress {
public:
    static constexpr char kTitle[] = "ロボットのブログ";
    static constexpr char kUser[] = "owner";
    static constexpr char kPassword[] = "four-legs-good";

    WordPress();
    ~WordPress();

    /// "http://127.0.0.1:port"; empty when it did not start. Its interface is at "/xmlrpc.php", its
    /// feeds at "/?feed=rss2" and the like.
    const std::string& address() const { return address_; }
    /// Runs Python in which `site` is its XML-RPC interface, and `user` and `password` its login.
    Ran python(const std::string& code) const;

private:
    std::string folder_, address_;
    std::optional<Helper> server_;
};

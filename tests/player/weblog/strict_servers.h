#pragma once

#include "tests/player/weblog/weblog_fixture.h"
#include "tests/support/programs.h"

/// See strict_servers.py.
class StrictServers {
public:
    static inline const WSTRING kUser = u"ミカ";
    static inline const WSTRING kPassword = u"p<a&ss wörd" + std::u16string(200, u'!');

    WSTRING address(const std::string& path) const { return wide(root_ + path); }
    /// Since the last such question.
    std::string taken() const { return get("/taken"); }
    std::string headers() const { return get("/headers"); }

private:
    std::string get(const char* path) const {
        std::string body;
        platform::fetchToMemory({root_ + path}, body);
        return body;
    }

    Helper python_{{kDebianPython, "-B", STRICT_SERVERS}};
    const std::string root_ = python_.readLine();
};

#include "tests/support/wordpress.h"

#include <cstdlib>
#include <filesystem>

WordPress::WordPress() : folder_(std::filesystem::temp_directory_path() / "weblog-XXXXXX") {
    const std::string package = unpackedPackage("wordpress");
    if (package.empty() || !mkdtemp(folder_.data()))
        return;
    server_.emplace(std::vector<std::string>{kDebianPython, "-B", WORDPRESS_SCRIPT, package,
                                             folder_, kTitle, kUser, kPassword});
    address_ = server_->readLine();
}

WordPress::~WordPress() {
    server_.reset();
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
}

Ran WordPress::python(const std::string& code) const {
    return runPython({"-c",
                      "import sys, xmlrpc.client\n"
                      "site = xmlrpc.client.ServerProxy(sys.argv[1] + '/xmlrpc.php')\n"
                      "user, password = sys.argv[2:]\n" +
                          code,
                      address_, kUser, kPassword});
}

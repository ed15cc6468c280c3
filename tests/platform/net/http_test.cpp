#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/net/http.h"
#include "tests/support/http_server.h"
#include "tests/support/programs.h"
#include "tests/support/second_try.h"

#include <gtest/gtest.h>

#include <chrono>
#include <dlfcn.h>
#include <netdb.h>

using namespace platform;
using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Takes the place of the system's look-up: one host has a name server that does not answer.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints,
                           addrinfo** result) {
    using Function = int (*)(const char*, const char*, const addrinfo*, addrinfo**);
    static const auto original = reinterpret_cast<Function>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (host && std::string_view(host) == "silent.example") {
        std::this_thread::sleep_for(1500ms);
        return EAI_AGAIN;
    }
    return original(host, service, hints, result);
}

namespace {

HttpAnswer get(const std::string& address, std::string& body) {
    HttpRequest request;
    request.address = address;
    return fetchToMemory(request, body);
}

/// Cancels a transfer that is under way, and returns how long it took to end.
std::chrono::milliseconds timeToCancelOnce(const std::string& address) {
    HttpProgress progress;
    HttpError error = HttpError::None;
    std::thread transfer([&] {
        HttpRequest request;
        request.address = address;
        std::string body;
        error = fetchToMemory(request, body, &progress).error;
    });
    std::this_thread::sleep_for(150ms);
    const auto start = Clock::now();
    progress.cancel = true;
    transfer.join();
    EXPECT_EQ(error, HttpError::Cancelled);
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start);
}

/// The shortest of some tries: a busy machine may hold up one of them.
std::chrono::milliseconds timeToCancel(const std::string& address) {
    auto shortest = timeToCancelOnce(address);
    for (int i = 0; i < 4 && shortest >= 100ms; ++i) {
        noteSecondTry("cancelling took too long");
        shortest = std::min(shortest, timeToCancelOnce(address));
    }
    return shortest;
}

} // namespace

TEST(Http, FetchesAndReports) {
    HttpServer server([](const HttpServer::Request& request) {
        if (request.line.starts_with("GET /a%20%E6%97%A5?q=1 "))
            return HttpServer::answer(request.has("User-Agent: Quillon\r\n") ? "page" : "stranger",
                                      "200 OK", "Content-Type: text/xml\r\n");
        if (request.line.starts_with("POST /rpc "))
            return HttpServer::answer(request.body + (request.has("X-Note: 5") ? "5" : ""));
        return HttpServer::answer("nothing", "404 Not Found");
    });
    std::string body;
    HttpAnswer answer = get(server.address("/a 日?q=1"), body);
    EXPECT_EQ(answer.error, HttpError::None);
    EXPECT_EQ(answer.contentType, "text/xml");
    EXPECT_EQ(body, "page");

    HttpRequest post;
    post.address = server.address("/rpc");
    post.body = "question";
    post.headers = {"X-Note: 5"};
    EXPECT_EQ(fetchToMemory(post, body).status, 200);
    EXPECT_EQ(body, "question5");

    answer = get(server.address("/none"), body);
    EXPECT_EQ(answer.error, HttpError::Refused);
    EXPECT_EQ(answer.status, 404);
    EXPECT_EQ(answer.statusText, "Not Found");
}

TEST(Http, RefusesWhatIsNoWebAddress) {
    std::string body;
    for (const char* address :
         {"", "file:///etc/passwd", "ftp://127.0.0.1/", "http://127.0.0.1/\r\nX: y"})
        EXPECT_EQ(get(address, body).error, HttpError::BadAddress) << address;
    HttpRequest request;
    request.address = "http://127.0.0.1:1/";
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::NotReached);
    request.headers = {"A: b\r\nC: d"};
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::BadAddress);
}

TEST(Http, TheLoginStaysWithItsHost) {
    std::atomic<int> withLogin = 0, without = 0;
    HttpServer other([&](const HttpServer::Request& request) {
        ++(request.has("Authorization:") ? withLogin : without);
        return HttpServer::answer("other");
    });
    HttpServer server([&](const HttpServer::Request& request) {
        if (!request.has("Authorization: Basic dTpw"))
            return HttpServer::answer("", "401 Unauthorized",
                                      "WWW-Authenticate: Basic realm=\"x\"\r\n");
        return HttpServer::answer("", "302 Found",
                                  "Location: " + other.address("/", "localhost") + "\r\n");
    });
    for (const HttpLogin login : {HttpLogin::WithFirstRequest, HttpLogin::OnChallenge}) {
        HttpRequest request;
        request.address = server.address();
        request.user = "u";
        request.password = "p";
        request.login = login;
        std::string body;
        EXPECT_EQ(fetchToMemory(request, body).error, HttpError::None);
        EXPECT_EQ(body, "other");
    }
    EXPECT_EQ(without, 2);
    EXPECT_EQ(withLogin, 0);
}

TEST(Http, KeepsItsLimits) {
    HttpServer server([&](const HttpServer::Request& request) -> std::string {
        if (request.line.starts_with("GET /slow"))
            std::this_thread::sleep_for(2500ms);
        // No length: only counting what comes can notice.
        return "HTTP/1.0 200 OK\r\n\r\n" + std::string(5000, 'x');
    });
    HttpRequest request;
    request.address = server.address();
    request.sizeLimit = 4000;
    std::string body;
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::TooLarge);
    request.address = server.address("/slow");
    request.idleSeconds = 1;
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::TimedOut);
}

TEST(Http, AFileAppearsOnlyWhenItIsComplete) {
    const std::string path = dataFolder() + "page.html";
    ASSERT_TRUE(saveFile(path, "old"));
    HttpServer server([](const HttpServer::Request& request) -> std::string {
        if (request.line.starts_with("GET /half"))
            return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
        return HttpServer::answer("whole");
    });
    HttpRequest request;
    request.address = server.address("/half");
    EXPECT_EQ(fetchToFile(request, path).error, HttpError::Broken);
    EXPECT_EQ(readFile(path), "old");
    request.address = server.address("/whole");
    HttpProgress progress;
    EXPECT_EQ(fetchToFile(request, path, &progress).error, HttpError::None);
    EXPECT_EQ(readFile(path), "whole");
    EXPECT_EQ(progress.received, 5u);
}

TEST(Http, CancellingActsAtOnce) {
    // An answer that does not come.
    HttpServer* running = nullptr;
    HttpServer server([&](const HttpServer::Request&) {
        while (!running->isStopping())
            std::this_thread::sleep_for(10ms);
        return std::string();
    });
    running = &server;
    EXPECT_LT(timeToCancel(server.address()), 100ms);

    // A name that is being looked up.
    EXPECT_LT(timeToCancel("http://silent.example/"), 100ms);

    // A connection that hangs: a full queue of a server that accepts nobody.
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    listen(listener, 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    int waiting[3];
    for (int& client : waiting) {
        client = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        (void)!connect(client, reinterpret_cast<sockaddr*>(&address), size);
    }
    EXPECT_LT(timeToCancel("http://127.0.0.1:" + std::to_string(ntohs(address.sin_port))), 100ms);
    for (const int client : waiting)
        close(client);
    close(listener);
}

TEST(Http, CombinesAddresses) {
    const struct {
        const char *base, *reference, *result;
    } cases[] = {
        {"http://a.example/x/y.html?q", "z.asx", "http://a.example/x/z.asx"},
        {"http://a.example/x/y.html", "/z.asx", "http://a.example/z.asx"},
        {"http://a.example/x/y.html", "../z", "http://a.example/z"},
        {"http://a.example/x", "mms://b.example/s", "mms://b.example/s"},
        {"", "z", ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(combineAddress(c.base, c.reference), c.result);
}

TEST(Http, UnpacksAnAnswerAndCountsItsUnpackedBytes) {
    const std::string packed =
        runPython({"-c", "import gzip,sys; sys.stdout.buffer.write(gzip.compress(b'a'*100000))"})
            .output;
    HttpServer server([&](const HttpServer::Request& request) {
        return request.has("gzip")
                   ? HttpServer::answer(packed, "200 OK", "Content-Encoding: gzip\r\n")
                   : HttpServer::answer("not offered");
    });
    HttpRequest request{server.address()};
    std::string body;
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::None);
    EXPECT_TRUE(body == std::string(100'000, 'a'));
    request.sizeLimit = 50'000;
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::TooLarge);
}

TEST(Http, TrustsTheCertificatesThatTheEnvironmentNames) {
    const std::string key = dataFolder() + "key.pem", certificate = dataFolder() + "own.pem";
    ASSERT_EQ(runProgram({"openssl", "req", "-x509", "-newkey", "ed25519", "-nodes", "-batch",
                          "-subj", "/CN=test", "-addext", "subjectAltName=IP:127.0.0.1", "-keyout",
                          key, "-out", certificate})
                  .exitCode,
              0);
    Helper server({kDebianPython, "-c", R"(
import http.server, ssl, sys
server = http.server.HTTPServer(("127.0.0.1", 0), http.server.SimpleHTTPRequestHandler)
context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
context.load_cert_chain(*sys.argv[1:])
server.socket = context.wrap_socket(server.socket, server_side=True)
print(server.server_port, flush=True)
server.serve_forever())",
                   certificate, key});
    const HttpRequest request{"https://127.0.0.1:" + server.readLine() + "/"};
    std::string body;
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::NotReached);
    setenv("SSL_CERT_FILE", certificate.c_str(), 1);
    EXPECT_EQ(fetchToMemory(request, body).error, HttpError::None);
    unsetenv("SSL_CERT_FILE");
}

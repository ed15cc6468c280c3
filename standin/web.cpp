#include "standin/web.h"

#include <arpa/inet.h>

#include <algorithm>
#include <cstdio>

#include "standin/diary.h"

namespace standin {
namespace {

enum Status { kOk = 200, kLoginNeeded = 401, kNotFound = 404 };

std::string escaped(const std::string& text) {
    std::string out;
    for (const char letter : text)
        out += letter == '&'   ? "&amp;"
               : letter == '<' ? "&lt;"
               : letter == '>' ? "&gt;"
                               : std::string{letter};
    return out;
}

std::string description(const Options& options) {
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
           "<root xmlns=\"urn:schemas-upnp-org:device-1-0\">\n"
           "<specVersion><major>1</major><minor>0</minor></specVersion>\n<device>\n<deviceType>" +
           std::string(kDeviceType) + "</deviceType>\n<friendlyName>" + escaped(options.name) +
           "</friendlyName>\n<manufacturer>Quillon</manufacturer>\n<modelName>QTX-4</modelName>\n"
           "<UDN>" +
           deviceName(options) + "</UDN>\n</device>\n</root>\n";
}

std::string fromBase64(std::string_view text) {
    constexpr std::string_view kDigits =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string out;
    uint32_t bits = 0;
    for (int count = 0; const char digit : text.substr(0, text.find('='))) {
        bits = bits << 6 | uint32_t(kDigits.find(digit) & 63);
        if ((count += 6) >= 8)
            out += char(bits >> (count -= 8));
    }
    return out;
}

std::string lowerCase(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return char(tolower(c)); });
    return text;
}

bool hasLogin(const std::string& request, const Options& options) {
    constexpr std::string_view kScheme = "basic ";
    const std::string login = headerOf(request, "authorization");
    return lowerCase(login).starts_with(kScheme) &&
           fromBase64(login.substr(kScheme.size())) == options.userId + ":" + options.password;
}

const char* typeOf(const std::string& path) {
    return path.ends_with(".JPG")   ? "image/jpeg"
           : path.ends_with(".XML") ? "text/xml"
                                    : "text/html";
}

} // namespace

std::string headerOf(const std::string& request, const std::string& name) {
    const size_t line = lowerCase(request).find("\r\n" + name + ":");
    if (line == request.npos)
        return {};
    const size_t from = request.find_first_not_of(' ', line + name.size() + 3);
    return from == request.npos ? "" : request.substr(from, request.find('\r', from) - from);
}

std::string deviceName(const Options& options) {
    char name[48];
    snprintf(name, sizeof name, "uuid:5174616e-6469-4e00-8000-0000%08x",
             ntohl(inet_addr(options.address.c_str())));
    return name;
}

std::string pageOf(const std::string& path, const Options& options) {
    const Diary diary(options.seed, options.startDay, options.owners,
                      options.today ? options.today : calendarToday());
    const std::string name = path.substr(path.rfind('/') + 1);
    const std::string folder = path.substr(0, path.size() - name.size());
    if (path == kDescriptionPath)
        return description(options);
    if (path == "/DIARY/AIFILES.XML")
        return diary.dayList();
    if (path == "/DIARY/IMGFILES.XML")
        return diary.photoList();
    if (path == "/ALBUM/ALBUM.FRM")
        return diary.albumPage();
    if (folder == "/DIARY/" && name.size() == 12 && name.ends_with(".XML"))
        return diary.dayFile(int(strtol(name.c_str(), nullptr, 10)));
    if (folder == "/PHOTO/" || folder == "/ALBUM/PHOTO/")
        return diary.picture(name);
    return {};
}

WebVisit::WebVisit(Pet& pet, int descriptor)
    : pet_(pet), stream_(pet.loop, descriptor, pet.script.pacing) {
    stream_.onBytes = [this](Bytes bytes) { return request(bytes); };
    stream_.onClosed = [this] {
        const auto closed = onClosed; // which deletes this object
        closed();
    };
}

size_t WebVisit::request(Bytes bytes) {
    const std::string text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (text.find("\r\n\r\n") == text.npos)
        return 0;
    const size_t from = text.find(' ') + 1;
    path_ =
        text.starts_with("GET ") ? text.substr(from, text.find_first_of(" \r", from) - from) : "";
    known_ =
        pet_.options.userId.empty() || *path_ == kDescriptionPath || hasLogin(text, pet_.options);
    pet_.note("web " + *path_);
    if (pet_.options.keepsRecord)
        pet_.seen.requests.push_back(*path_);
    answer();
    return bytes.size();
}

void WebVisit::scriptChanged() {
    if (path_)
        answer();
}

void WebVisit::answer() {
    const auto& pages = pet_.script.pages;
    const auto found = pages.contains(*path_) ? pages.find(*path_) : pages.find("*");
    const PageFault fault = found == pages.end() ? PageFault{} : found->second;
    if (fault.held)
        return;
    std::string page;
    if (known_ && !fault.status)
        page = fault.body.empty() ? pageOf(*path_, pet_.options) : fault.body;
    const int status = fault.status   ? fault.status
                       : !known_      ? kLoginNeeded
                       : page.empty() ? kNotFound
                                      : kOk;
    std::string head = "HTTP/1.0 " + std::to_string(status) + (status == kOk ? " OK" : " Error");
    if (status == kLoginNeeded)
        head += "\r\nWWW-Authenticate: Basic realm=\"KOVA\"";
    stream_.send(head + "\r\nConnection: close\r\nContent-Type: " + typeOf(*path_) +
                 "\r\nContent-Length: " + std::to_string(page.size()) + "\r\n\r\n" +
                 page.substr(0, fault.cut ? page.size() / 2 : page.size()));
    stream_.finish();
    path_.reset();
}

} // namespace standin

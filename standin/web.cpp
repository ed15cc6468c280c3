#include "standin/web.h"

#include <ctime>

#include "standin/camera.h"

namespace standin {
namespace {

constexpr int kDiaryDays = 3;

std::string dateText(int daysAgo) {
    std::time_t day = std::time(nullptr);
    std::tm local{};
    localtime_r(&day, &local);
    local.tm_mday -= daysAgo;
    local.tm_hour = 12;
    mktime(&local); // steps by the calendar
    char text[16];
    strftime(text, sizeof text, "%Y%m%d", &local);
    return text;
}

std::string entry(const std::string& name, int daysAgo) {
    return "<ENTRY><FILENAME>" + name + "</FILENAME><DATE>" + dateText(daysAgo) +
           "</DATE><TIME>183000</TIME></ENTRY>\n";
}

std::string description(const std::string& robotName) {
    return "<?xml version=\"1.0\"?>\n<root xmlns=\"urn:schemas-upnp-org:device-1-0\">\n<device>"
           "<friendlyName>" +
           robotName + "</friendlyName><modelName>QTX-4</modelName></device>\n</root>\n";
}

std::string diaryDays() {
    std::string list = "<?xml version=\"1.0\"?>\n<FILELIST>\n";
    for (int day = kDiaryDays; day >= 0; --day)
        list += entry("DAY" + std::to_string(day) + ".XML", day);
    return list + "</FILELIST>\n";
}

std::string diaryDay(int daysAgo) {
    const auto count = [&](int value) {
        return std::to_string(value * (kDiaryDays + 1 - daysAgo));
    };
    return "<?xml version=\"1.0\"?>\n<DIARYSRC><CHARACTER><TYPE>1</TYPE></CHARACTER>"
           "<REGISTRATION><OWNER1>1</OWNER1><KOVANAME>1</KOVANAME></REGISTRATION>"
           "<PASSAGE><START_DAY>" +
           dateText(30) + "</START_DAY></PASSAGE><BEHAVIOR><DANCE>" + count(1) +
           "</DANCE><BALL_KICK>" + count(2) + "</BALL_KICK></BEHAVIOR><RECOGNITION><FACE>" +
           count(9) + "</FACE><BALL>" + count(14) + "</BALL><BONE>" + count(5) +
           "</BONE></RECOGNITION><STATISTICS><WALK_DISTANCE>" + count(40) +
           "</WALK_DISTANCE><OPERATION_TIME>" + count(3600) +
           "</OPERATION_TIME></STATISTICS></DIARYSRC>\n";
}

std::string photoList() {
    return "<?xml version=\"1.0\"?>\n<PHOTOLIST>\n<PHOTO ID=\"OWNER\">" + entry("IMG30001.JPG", 2) +
           "</PHOTO>\n<PHOTO ID=\"FAVORITE\">" + entry("IMG60001.JPG", 1) +
           "</PHOTO>\n<PHOTO ID=\"AUTONOMY\">" + entry("IMG00001.JPG", 0) +
           entry("IMG00002.JPG", 1) + "</PHOTO>\n</PHOTOLIST>\n";
}

std::string photo(const std::string& name) {
    const double turn = name.size() > 3 ? (name[3] - '0') * 0.1 - 0.3 : 0;
    const auto jpeg = takePhoto({{0, 0, turn}, 0, 0});
    return {jpeg.begin(), jpeg.end()};
}

bool isPhoto(const std::string& name) {
    return name.size() == 12 && name.ends_with(".JPG") &&
           (name.starts_with("IMG") || name.starts_with("THM"));
}

} // namespace

std::string pageOf(const std::string& path, const std::string& robotName) {
    const std::string name = path.substr(path.rfind('/') + 1);
    if (path == "/KOVA.XML")
        return description(robotName);
    if (path == "/DIARY/AIFILES.XML")
        return diaryDays();
    if (path == "/DIARY/IMGFILES.XML")
        return photoList();
    if (path.starts_with("/DIARY/DAY") && name.size() == 8 && name[3] <= '0' + kDiaryDays)
        return diaryDay(name[3] - '0');
    if (path == "/ALBUM/ALBUM.FRM")
        return "<html><body><img src=\"/ALBUM/PHOTO/THM30001.JPG\"></body></html>\n";
    if (path.find("/PHOTO/") != path.npos && isPhoto(name))
        return photo(name);
    return {};
}

WebVisit::WebVisit(Loop& loop, int descriptor, const Pacing& pacing, const std::string& robotName)
    : stream_(loop, descriptor, pacing), robotName_(robotName) {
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
    const std::string path = text.substr(from, text.find(' ', from) - from);
    const std::string page = text.starts_with("GET ") ? pageOf(path, robotName_) : "";
    stream_.send((page.empty() ? "HTTP/1.0 404 Not Found" : "HTTP/1.0 200 OK") +
                 std::string("\r\nConnection: close\r\nContent-Length: ") +
                 std::to_string(page.size()) + "\r\n\r\n" + page);
    stream_.finish();
    return bytes.size();
}

} // namespace standin

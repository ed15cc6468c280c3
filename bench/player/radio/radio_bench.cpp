// Reading lists and pages against parsing them alone; opening a stream against ffprobe.
#include "bench/ratio.h"
#include "platform/core/process.h"
#include "platform/files/files.h"
#include "platform/media/sound_file.h"
#include "platform/xml/tree.h"
#include "player/radio/anchorfinder.h"
#include "player/radio/asx_parse_result.h"
#include "tests/support/http_server.h"

namespace {

void require(bool fact) {
    if (!fact)
        exit(1);
}

void run(const char* program, const std::vector<std::string>& arguments) {
    platform::Process process;
    require(process.start(program, arguments) && process.waitForEnd() && process.exitCode() == 0);
}

void compareParsing(int rounds) {
    std::string list = "<asx version='3.0'><title>Stations</title>", page = "<html><body>";
    for (int i = 0; list.size() < 102000; ++i)
        list += "<entry><title>Station " + std::to_string(i) + "</title><author>Somebody</author>" +
                "<ref href='streams/" + std::to_string(i) + ".mp3'/></entry>\n";
    list += "</asx>";
    for (int i = 0; page.size() < 511000; ++i)
        page += "<p>Music all day and all night: <a href='lists/" + std::to_string(i) +
                ".asx'>listen</a></p>\n";

    const WSTRING address = u"http://radio.example/index";
    bench::compare(
        "A full-size list against parseXml", rounds,
        [&] { require(DOWNLOADASX1::ASX_PARSE_RESULT().Parse(address, list)); },
        [&] { require(platform::parseXml(list).has_value()); });
    bench::compare(
        "The links of a full-size page against parseHtml", rounds,
        [&] { require(!qzasxparse::FindAnchors(page, address).empty()); },
        [&] { platform::parseHtml(page); });
}

void compareOpening(int rounds) {
    const std::string file = platform::makeTemporaryFile("bench-radio", "mp3");
    run("/usr/bin/ffmpeg", {"-v", "quiet", "-y", "-f", "lavfi", "-i", "sine=duration=30", "-b:a",
                            "128k", "-write_xing", "0", "-id3v2_version", "0", "-f", "mp3", file});
    const std::string sound = platform::readFile(file).value();
    unlink(file.c_str());

    // As a station sends: a burst at first, then 128 kb/s.
    const HttpServer station([&](const HttpServer::Request& request) {
        constexpr size_t kBurst = 65536, kBytesIn50Ms = 800;
        bool isHeard = request.send("HTTP/1.0 200 OK\r\nContent-Type: audio/mpeg\r\n\r\n" +
                                    sound.substr(100, kBurst));
        for (size_t at = 100 + kBurst; isHeard && at < sound.size(); at += kBytesIn50Ms) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            isHeard = request.send(sound.substr(at, kBytesIn50Ms));
        }
        return std::string();
    });
    bench::compare(
        "Opening an MP3 stream against ffprobe", rounds,
        [&] { require(platform::SoundFile(44100).open(station.address("/live"))); },
        [&] {
            run("/usr/bin/ffprobe", {"-v", "quiet", "-f", "mp3", station.address("/live")});
        },
        [] { // asked for the devices of no kind, it ends without a word
            run("/usr/bin/ffprobe", {"-v", "quiet", "-sources", "none"});
        });
}

} // namespace

int main(int argc, char** argv) {
    setenv("no_proxy", "*", 1);
    const bool isBrief = bench::isBrief(argc, argv);
    compareParsing(isBrief ? 3 : 31);
    compareOpening(isBrief ? 1 : 5);
}

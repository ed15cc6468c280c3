#pragma once
// A real radio server on this machine, with three stations that each send one tone.

#include "platform/net/http.h"
#include "tests/support/http_server.h"
#include "tests/support/programs.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <list>
#include <span>

/// Of a pure tone, in Hz.
template <class Sample>
double pitchOf(std::span<const Sample> samples, int rate) {
    int rises = 0;
    for (size_t i = 1; i < samples.size(); ++i)
        rises += samples[i - 1] < 0 && samples[i] >= 0;
    return double(rises) * rate / double(samples.size());
}

class Icecast {
public:
    struct Station {
        const char *mount, *codec, *format, *type;
        int pitch;
    };
    static constexpr Station kStations[] = {{"/mp3", "libmp3lame", "mp3", "audio/mpeg", 440},
                                            {"/aac", "aac", "adts", "audio/aac", 660},
                                            {"/ogg", "libvorbis", "ogg", "application/ogg", 880}};

    Icecast() {
        const std::string free = HttpServer({}).address("");
        port_ = free.substr(free.rfind(':') + 1);
        folder_ = (std::filesystem::temp_directory_path() / ("icecast-" + port_)).string();
        // The server gives up root's rights, and has to read its pages after that.
        for (const char* pages : {"web", "admin"})
            std::filesystem::copy(package_ + "etc/icecast2/" + pages, folder_,
                                  std::filesystem::copy_options::recursive);
        std::ofstream(folder_ + "/icecast.xml")
            << "<icecast><hostname>127.0.0.1</hostname><location>here</location>"
            << "<admin>nobody</admin><limits><sources>5</sources></limits>"
            << "<authentication><source-password>test</source-password></authentication>"
            << "<listen-socket><port>" << port_ << "</port>"
            << "<bind-address>127.0.0.1</bind-address></listen-socket>"
            << "<paths><webroot>" << folder_ << "</webroot><adminroot>" << folder_
            << "</adminroot><logdir>/dev</logdir></paths>"
            << "<logging><accesslog>null</accesslog><errorlog>-</errorlog><loglevel>1</loglevel>"
            << "</logging><security><chroot>0</chroot>"
            << (getuid() == 0
                    ? "<changeowner><user>nobody</user><group>nogroup</group></changeowner>"
                    : "")
            << "</security></icecast>";
    }
    ~Icecast() {
        stop();
        std::filesystem::remove_all(folder_);
    }

    /// True once every station is on the air.
    bool start() {
        programs_.emplace_front(
            Command{package_ + "usr/bin/icecast2", "-c", folder_ + "/icecast.xml"});
        if (!waitFor("/status.xsl"))
            return false;
        for (const Station& each : kStations)
            programs_.emplace_front(
                Command{"ffmpeg", "-v", "quiet", "-nostdin", "-re", "-f", "lavfi", "-i",
                        "sine=" + std::to_string(each.pitch), "-c:a", each.codec, "-b:a", "128k",
                        "-content_type", each.type, "-f", each.format,
                        "icecast://source:test@127.0.0.1:" + port_ + each.mount});
        return std::ranges::all_of(kStations,
                                   [&](const Station& each) { return waitFor(each.mount); });
    }
    void stop() { programs_.clear(); }

    std::string address(const std::string& path) const {
        return "http://127.0.0.1:" + port_ + path;
    }
    /// A list of all three, written as carelessly as real ones are.
    std::string asxList() const {
        std::string list = "<ASX version=\"3.0\"><Title>Tones & more</title>";
        for (const Station& each : kStations)
            list += "<Entry><Title>" + std::string(each.mount + 1) + "</TITLE><Ref href=\"" +
                    address(each.mount) + "\"/></entry>";
        return list + "</asx>";
    }

private:
    using Command = std::vector<std::string>;

    bool waitFor(const std::string& path) const {
        for (int tries = 0; tries < 400; ++tries) {
            std::string start;
            if (platform::fetchToMemory({.address = address(path), .sizeLimit = 1}, start).status ==
                200)
                return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
        return false;
    }

    const std::string package_ = unpackedPackage("icecast2");
    std::string port_, folder_;
    std::list<Helper> programs_;
};

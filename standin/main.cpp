// The stand-in as a program. It runs until its input ends or it is interrupted, and takes orders
// meanwhile, so that somebody can pat it.

#include <csignal>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <iostream>

#include "standin/diary.h"
#include "standin/orders.h"

namespace {

using standin::Options;
using Text = const std::string&;

constexpr char kUsage[] =
    "standin [--address 127.0.0.2|any] [--web-port 8080] [--name KOVA] [--user ID --password "
    "TEXT]\n"
    "        [--live no] [--search no] [--pace 1] [--pictures 15] [--seed 1] [--owners 3]\n"
    "        [--start-day YYYYMMDD] [--today YYYYMMDD] [--log FILE] [--speaker-file said.wav]\n"
    "        [--input yes]\n"
    "It takes orders on standard input; \"help\" lists them, \"quit\" ends it.\n";

const std::map<std::string, void (*)(Options&, Text)> kOptions = {
    {"--address", [](Options& o, Text value) { o.address = value == "any" ? "" : value; }},
    {"--web-port", [](Options& o, Text value) { o.webPort = uint16_t(std::stoi(value)); }},
    {"--name", [](Options& o, Text value) { o.name = value; }},
    {"--user", [](Options& o, Text value) { o.userId = value; }},
    {"--password", [](Options& o, Text value) { o.password = value; }},
    {"--live", [](Options& o, Text value) { o.lives = value != "no"; }},
    {"--search", [](Options& o, Text value) { o.answersSearch = value != "no"; }},
    {"--pace", [](Options& o, Text value) { o.pace = std::stod(value); }},
    {"--pictures", [](Options& o, Text value) { o.picturesPerSecond = std::stoi(value); }},
    {"--seed", [](Options& o, Text value) { o.seed = uint32_t(std::stoul(value)); }},
    {"--owners", [](Options& o, Text value) { o.owners = std::clamp(std::stoi(value), 0, 3); }},
    {"--start-day", [](Options& o, Text value) { o.startDay = std::stoi(value); }},
    {"--today", [](Options& o, Text value) { o.today = std::stoi(value); }},
    {"--log", [](Options& o, Text value) { o.logFile = value; }},
    {"--speaker-file", [](Options& o, Text value) { o.speakerFile = value; }},
};

bool readOptions(int argc, char** argv, Options& options, bool& obeys) try {
    for (int i = 1; i + 1 < argc; i += 2)
        if (argv[i] == std::string("--input"))
            obeys = argv[i + 1] != std::string("no");
        else
            kOptions.at(argv[i])(options, argv[i + 1]);
    const auto isDay = [](int date) { return date == 0 || standin::isDate(date); };
    return argc % 2 == 1 && options.pace > 0 && options.pace <= 1000 &&
           options.picturesPerSecond > 0 && isDay(options.startDay) && isDay(options.today);
} catch (const std::logic_error&) { // no such option, or no number
    return false;
}

void print(Text line) {
    if (!line.empty())
        fputs((line + "\n").c_str(), stdout);
    fflush(stdout);
}

} // namespace

int main(int argc, char** argv) {
    Options options;
    options.webPort = 8080;
    options.keepsRecord = false;
    options.onMotion = [](Text title) { print("The robot plays: " + title); };
    bool obeys = true; // else it runs until it is ended
    if (!readOptions(argc, argv, options, obeys)) {
        fputs(kUsage, stderr);
        return 2;
    }
    signal(SIGPIPE, SIG_IGN); // nobody has to read what it prints
    standin::Robot robot(options);
    flockfile(stdout); // its address is the first line
    const bool started = robot.start();
    if (started)
        print("robot at " + robot.address() + ", web pages at http://" + robot.address() + ":" +
              std::to_string(robot.webPort()) + "/KOVA.XML");
    funlockfile(stdout);
    if (!started) {
        fprintf(stderr, "standin: %s is in use, or port %u is\n", options.address.c_str(),
                options.webPort);
        return 1;
    }
    while (!obeys)
        pause();
    for (std::string line; std::getline(std::cin, line) && line != "quit";)
        print(standin::obey(robot, line));
    return 0;
}

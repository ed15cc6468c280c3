// The stand-in as a program. It runs until its input ends or it is interrupted, and takes simple
// orders meanwhile, so that somebody can pat it.

#include <csignal>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <iostream>
#include <sstream>

#include "standin/robot.h"

namespace {

constexpr char kHelp[] =
    "standin [--address 127.0.0.2] [--web-port 8080] [--name KOVA] [--user ID --password TEXT]\n"
    "        [--speaker-file said.wav] [--input no]\n"
    "Orders on standard input: touch SENSOR, release SENSOR, battery LEVEL, drop, quit\n";

bool readOptions(int argc, char** argv, standin::Options& options, bool& obeys) {
    for (int i = 1; i < argc; i += 2) {
        const std::string name = argv[i];
        if (i + 1 == argc)
            return false;
        const std::string value = argv[i + 1];
        if (name == "--address")
            options.address = value;
        else if (name == "--web-port")
            options.webPort = uint16_t(atoi(value.c_str()));
        else if (name == "--name")
            options.name = value;
        else if (name == "--user")
            options.userId = value;
        else if (name == "--password")
            options.password = value;
        else if (name == "--speaker-file")
            options.speakerFile = value;
        else if (name == "--input")
            obeys = value != "no";
        else
            return false;
    }
    return true;
}

void obey(standin::Robot& robot, const std::string& line) {
    std::istringstream in(line);
    std::string verb;
    int value = 0;
    in >> verb >> value;
    if (verb == "touch" || verb == "release")
        robot.touch(value, verb == "touch");
    else if (verb == "battery")
        robot.setBattery(value);
    else if (verb == "drop")
        robot.dropConnection();
    else if (!verb.empty())
        std::cout << kHelp << std::flush;
}

} // namespace

int main(int argc, char** argv) {
    standin::Options options;
    options.webPort = 8080;
    bool obeys = true; // else it runs until it is ended
    if (!readOptions(argc, argv, options, obeys)) {
        fputs(kHelp, stderr);
        return 2;
    }
    standin::Robot robot(options);
    if (!robot.start()) {
        fprintf(stderr, "standin: %s is in use, or port %u is\n", options.address.c_str(),
                options.webPort);
        return 1;
    }
    std::cout << "robot at " << options.address << ", web pages at http://" << options.address
              << ":" << robot.webPort() << "/KOVA.XML" << std::endl;
    while (!obeys)
        pause();
    for (std::string line; std::getline(std::cin, line) && line != "quit";)
        obey(robot, line);
    return 0;
}

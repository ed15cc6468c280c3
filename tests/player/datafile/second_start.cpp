// Says what another process finds in the home folder.
#include "tests/player/datafile/program_run.h"

#include <iostream>

int main() {
    std::cout << ProgramRun().everything();
}

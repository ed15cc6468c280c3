// One run of the diary worker as a program of its own, for the test that kills it.

#include "player/diary/diary_worker.h"

int main(int, char** argv) {
    DIARYWORKER1::DIARY_WORKER worker;
    worker.SetFolder();
    worker.Start({.web = {argv[1]}});
    worker.Wait();
    return worker.GetResult();
}

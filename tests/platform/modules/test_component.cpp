// A plug-in for the tests of the loader.
extern "C" int Twice(int value) {
    return value * 2;
}

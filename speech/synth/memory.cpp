#include "speech/synth/vtrkp.h"

#include <cstdlib>
#include <cstring>

void* MyMalloc(size_t size) {
    return std::malloc(size);
}
void* MyMallocRegion(size_t size) {
    return MyMalloc(size);
}
void MyFree(void* block) {
    std::free(block);
}
void MyFreeRegion(void* block) {
    MyFree(block);
}
size_t MyStrlen(const char* text) {
    return std::strlen(text);
}
int MyStrncmp(const char* a, const char* b, size_t count) {
    return std::strncmp(a, b, count);
}
char* MyStrstr(char* text, const char* part) {
    return std::strstr(text, part);
}
char* MyStrcpy(char* out, const char* text) {
    return std::strcpy(out, text);
}

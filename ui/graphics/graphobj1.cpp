#include "ui/graphics/graphobj1.h"

int FONTOBJ_fontsys1::SetFaceName(const char16_t* face) {
    if (!face || !*face || !platform::Font::isInstalled(face))
        return -1;
    spec_.face = face;
    return 0;
}

#pragma once

#include "base/wstring.h"
#include "components/commonctrl/kovacommonctrlmanager1.h"

#include <string>

/// Reads pictures of the language module that belong together. The first one that is missing ends
/// it: all after it stay empty.
class PictureLoader {
public:
    ui::Image Next(const std::string& name) {
        ui::Image picture;
        if (isWhole_)
            picture = LoadSkinImage(WSTRING::ConstructFromAnsi(name.c_str()));
        isWhole_ = !picture.empty();
        return picture;
    }

private:
    bool isWhole_ = true;
};

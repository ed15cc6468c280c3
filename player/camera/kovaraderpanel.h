#pragma once

#include "player/camera/kovaraderwnd.h"

namespace KOVARADERPANEL1 {

/// The plate on which the radar lies. `Register`, then `Create`; it is as large as its picture.
class XS_KOVARADERPANEL : public XS_IMAGEBASE_wndtype1base2 {
public:
    XS_KOVARADERPANEL();

    void Register(HINSTANCE instance, const KOVACTRLMANAGER1::CK_KOVA& robot);

private:
    void onCreate();

    KOVARADERWND1::XS_KOVARADERWND radar_;
};

} // namespace KOVARADERPANEL1

#pragma once
// The video writer: sound and pictures that are pushed in become films of limited length, named
// by their times, each with a thumbnail.

#include "platform/core/component.h"
#include "platform/core/types.h"

enum : int32_t {
    QZVWF_WRITEASF = 1,   ///< Windows Media films; without it AVI with JPEG pictures
    QZVWF_DRAWMARKER = 2, ///< date and time on every picture
    /// Pictures come as rows of blue, green, red from the bottom up, each filled up to 4 bytes;
    /// without it as JPEG.
    QZVWF_FEEDRGB24 = 4,
};

enum QZVW_STREAMID : int32_t { QZVW_STREAMID_AUDIO = 0, QZVW_STREAMID_VIDEO = 1 };

/// A font, as the host hands it over.
struct LOGFONTW {
    int32_t lfHeight; ///< of the cell; negative: of the letters
    int32_t lfWidth, lfEscapement, lfOrientation;
    int32_t lfWeight; ///< 700 and more is bold
    uint8_t lfItalic, lfUnderline, lfStrikeOut, lfCharSet;
    uint8_t lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily;
    char16_t lfFaceName[32];
};
static_assert(sizeof(LOGFONTW) == 92);

/// Times are in 100 ns.
struct QZVW_PARAMS {
    uint64_t sizelimit;    ///< a film ends when its file has so many bytes
    int64_t timelimit;     ///< or when it is so long
    int64_t synctolerance; ///< how far one stream may lead the other
    int32_t flags;
    int32_t reserved;
    struct {
        int32_t channels, samplerate;
        int32_t sampledepth; ///< 8 or 16
        int32_t reserved;
    } audio;
    struct {
        POINT position; ///< of the pushed picture in the recorded one, from its top left
        SIZE size;      ///< of the pushed picture
        SIZE outersize; ///< of the recorded one; enlarged where it is too small
        int64_t frametime;
    } video;
    struct {
        POINT position;
        uint32_t backcolor; ///< of the outline; 0xFFFFFFFF for none
        uint32_t forecolor;
        LOGFONTW logfont;
    } marker;
};
static_assert(sizeof(QZVW_PARAMS) == 192);

constexpr HRESULT kWriterDiskFull = makeResult(0x80070070);
constexpr HRESULT kWriterNoEncoder = makeResult(0xC00D0BC7); ///< for Windows Media films
constexpr HRESULT kWriterWrongState = makeResult(0x80040227);
constexpr HRESULT kWriterOverflow = makeResult(0x8004020D); ///< more than a picture's bytes

constexpr IID IID_IQZVideoWriter = {
    0x50519725, 0x8E34, 0x4DD1, {0x8A, 0x59, 0xD6, 0xE0, 0x80, 0x62, 0x2F, 0x87}};

class IGraphBuilder;

class IQZVideoWriter : public IUnknown {
public:
    /// Ends what is being recorded and begins anew. `pasferror` becomes 1 when Windows Media films
    /// cannot be made here, so that the caller may try without them.
    virtual HRESULT Open(const char16_t* moviedir, const char16_t* thumbdir,
                         const QZVW_PARAMS* pparams, int32_t* pasferror) = 0;
    /// The film gets its name and its thumbnail. Fails when it could not get them.
    virtual HRESULT Close() = 0;
    virtual HRESULT WriteBuffer(QZVW_STREAMID sid, const void* p, int32_t c) = 0;
    /// While inactive no sound is taken, and the marker says so.
    virtual HRESULT PutActive(int32_t v) = 0;
    virtual HRESULT GetActive(int32_t* pv) = 0;
    /// There is no graph to see: always null.
    virtual HRESULT GetGraph(IGraphBuilder** pv) = 0;
};

extern "C" HRESULT QZVideoWriterCreate(IQZVideoWriter** ppv);

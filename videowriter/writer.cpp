#include "platform/files/paths.h"
#include "videowriter/segment.h"

#include <atomic>
#include <mutex>
#include <new>

namespace {

constexpr int kLargestSide = 8192;
constexpr int64_t kLongestFrame = 60 * 10'000'000; ///< 100 ns

/// Enlarges the recorded picture where the pushed one would not fit. False for a record that makes
/// no sense.
bool settle(QZVW_PARAMS& params) {
    auto& video = params.video;
    const auto isSide = [](int value, int least) {
        return value >= least && value <= kLargestSide;
    };
    if (!isSide(video.position.x, 0) || !isSide(video.position.y, 0) || !isSide(video.size.cx, 1) ||
        !isSide(video.size.cy, 1) || video.frametime < 1 || video.frametime > kLongestFrame ||
        params.synctolerance < 0 || params.audio.channels < 1 || params.audio.channels > 2 ||
        params.audio.samplerate < 1 ||
        (params.audio.sampledepth != 8 && params.audio.sampledepth != 16))
        return false;
    video.outersize.cx = std::max(video.outersize.cx, video.position.x + video.size.cx);
    video.outersize.cy = std::max(video.outersize.cy, video.position.y + video.size.cy);
    if (params.flags & QZVWF_WRITEASF) {
        video.outersize.cx = (video.outersize.cx + 3) & ~3;
        video.outersize.cy = (video.outersize.cy + 3) & ~3;
    }
    return isSide(video.outersize.cx, 1) && isSide(video.outersize.cy, 1);
}

/// Locks: the stream lock, then the object lock inside it. The object lock is held only for
/// moments, so that a `Close` reaches a push that waits for room.
class CQZVideoWriter final : public IQZVideoWriter {
public:
    virtual ~CQZVideoWriter() { Close(); }

    HRESULT QueryInterface(const IID& id, void** out) override {
        if (!out)
            return E_POINTER;
        const bool isKnown = id == IID_IUnknown || id == IID_IQZVideoWriter;
        *out = isKnown ? static_cast<IQZVideoWriter*>(this) : nullptr;
        if (!isKnown)
            return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    uint32_t AddRef() override { return ++references_; }
    uint32_t Release() override {
        const uint32_t left = --references_;
        if (left == 0)
            delete this;
        return left;
    }

    HRESULT Open(const char16_t* moviedir, const char16_t* thumbdir, const QZVW_PARAMS* pparams,
                 int32_t* pasferror) override;
    HRESULT Close() override;
    HRESULT WriteBuffer(QZVW_STREAMID sid, const void* p, int32_t c) override;
    HRESULT PutActive(int32_t v) override;
    HRESULT GetActive(int32_t* pv) override {
        if (!pv)
            return E_POINTER;
        *pv = active_;
        return S_OK;
    }
    HRESULT GetGraph(IGraphBuilder** pv) override {
        if (!pv)
            return E_POINTER;
        *pv = nullptr;
        return S_OK;
    }

private:
    HRESULT startSegment();
    HRESULT finishSegment();

    std::atomic<uint32_t> references_ = 1;
    std::atomic<int32_t> active_ = 0;
    std::recursive_mutex streamLock_;
    std::mutex objectLock_; ///< guards the two pointers for those without the stream lock
    bool isOpen_ = false;
    std::string movieFolder_, thumbnailFolder_;
    QZVW_PARAMS params_ = {};
    std::unique_ptr<Marker> marker_;
    std::unique_ptr<Segment> segment_;
};

HRESULT CQZVideoWriter::startSegment() {
    auto segment = std::make_unique<Segment>(movieFolder_, thumbnailFolder_, params_);
    const HRESULT result = segment->start(marker_.get());
    if (SUCCEEDED(result)) {
        const std::scoped_lock lock(objectLock_);
        segment_ = std::move(segment);
    }
    return result;
}

HRESULT CQZVideoWriter::finishSegment() {
    std::unique_ptr<Segment> ended;
    {
        const std::scoped_lock lock(objectLock_);
        ended = std::move(segment_);
    }
    return !ended || ended->finish() ? S_OK : E_FAIL;
}

HRESULT CQZVideoWriter::Open(const char16_t* moviedir, const char16_t* thumbdir,
                             const QZVW_PARAMS* pparams, int32_t* pasferror) {
    Close();
    if (pasferror)
        *pasferror = 0;
    if (!pparams || !moviedir || !thumbdir)
        return E_INVALIDARG;
    const std::scoped_lock lock(streamLock_);
    params_ = *pparams;
    if (!settle(params_))
        return E_INVALIDARG;
    movieFolder_ = platform::nativePath(moviedir);
    thumbnailFolder_ = platform::nativePath(thumbdir);
    HRESULT result = checkDiskSpace(movieFolder_);
    if (FAILED(result))
        return result;

    if (params_.flags & QZVWF_DRAWMARKER) {
        auto marker = std::make_unique<Marker>(params_);
        marker->setActive(active_ != 0);
        const std::scoped_lock pointers(objectLock_);
        marker_ = std::move(marker);
    }
    isOpen_ = true;
    result = startSegment();
    if (FAILED(result))
        Close();
    if (pasferror)
        *pasferror = result == kWriterNoEncoder;
    return result;
}

HRESULT CQZVideoWriter::Close() {
    {
        const std::scoped_lock lock(objectLock_);
        if (segment_)
            segment_->recording().refuse();
    }
    const std::scoped_lock lock(streamLock_);
    const HRESULT result = finishSegment();
    const std::scoped_lock pointers(objectLock_);
    marker_.reset();
    isOpen_ = false;
    return result;
}

HRESULT CQZVideoWriter::WriteBuffer(QZVW_STREAMID sid, const void* p, int32_t c) {
    const std::scoped_lock lock(streamLock_);
    if (!isOpen_)
        return E_UNEXPECTED;
    if (c < 0 || (!p && c > 0))
        return E_INVALIDARG;
    HRESULT result = checkDiskSpace(movieFolder_);
    if (FAILED(result))
        return result;
    if (segment_ && segment_->isDue()) {
        const HRESULT ended = finishSegment();
        result = startSegment();
        if (FAILED(result) || FAILED(ended))
            return FAILED(result) ? result : ended;
    }
    if (!segment_)
        return kWriterWrongState;
    return segment_->write(sid, {static_cast<const uint8_t*>(p), size_t(c)}, active_ != 0);
}

HRESULT CQZVideoWriter::PutActive(int32_t v) {
    active_ = v;
    const std::scoped_lock lock(objectLock_);
    if (marker_)
        marker_->setActive(v != 0);
    return S_OK;
}

} // namespace

HRESULT QZVideoWriterCreate(IQZVideoWriter** ppv) {
    if (!ppv)
        return E_POINTER;
    *ppv = new (std::nothrow) CQZVideoWriter;
    return *ppv ? S_OK : E_OUTOFMEMORY;
}

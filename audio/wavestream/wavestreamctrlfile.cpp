#include "audio/wavestream/wavestreamctrlfile.h"

#include <algorithm>

bool WAVESTREAMCTRLFILE::Open(const char16_t* path, size_t memoryLimit) {
    Close();
    if (!raw_.Open(path))
        return false;
    raw_.GetInfo(&rate_, &channels_, &frames_);
    PeakHeader header;
    bool isGood = header.read(PeakHeader::pathOf(path)) && header.channels == channels_ &&
                  header.frames == frames_;
    ratio_ = header.ratio;
    uint64_t blockSize = ratio_;
    for (int i = 0; isGood && i < header.levels(); ++i, blockSize *= ratio_)
        isGood = levels_.emplace_back().Open(PeakHeader::levelPath(path, i), blockSize, channels_,
                                             frames_, memoryLimit);
    if (!isGood)
        Close();
    return isGood;
}

void WAVESTREAMCTRLFILE::Close() {
    raw_.Close();
    levels_.clear();
    rate_ = channels_ = frames_ = ratio_ = 0;
}

void WAVESTREAMCTRLFILE::GetInfo(uint32_t* rate, uint32_t* channels, uint32_t* frames,
                                 uint32_t* ratio, uint32_t* levels) const {
    *rate = rate_;
    *channels = channels_;
    *frames = frames_;
    *ratio = ratio_;
    *levels = uint32_t(levels_.size());
}

bool WAVESTREAMCTRLFILE::GetPeakAtFrame(int level, int64_t frame, Peak* peaks) {
    if (level == -1)
        return GetPeakRange(-1, frame, 1, peaks);
    return level >= 0 && size_t(level) < levels_.size() &&
           levels_[size_t(level)].ReadBlockAt(frame, peaks);
}

bool WAVESTREAMCTRLFILE::GetPeakRange(int level, int64_t first, int64_t count, Peak* peaks) {
    if (level != -1)
        return level >= 0 && size_t(level) < levels_.size() &&
               levels_[size_t(level)].ReadFrameRange(first, count, peaks);
    const float* samples = count > 0 ? raw_.ReadInterleaved(first, count) : nullptr;
    if (!samples)
        return false;
    std::fill_n(peaks, channels_, Peak::none());
    for (int64_t i = 0; i < count; ++i)
        for (uint32_t c = 0; c < channels_; ++c, ++samples)
            peaks[c].add({*samples, *samples});
    return true;
}

bool WAVESTREAMCTRLFILE::GetPeakForSpan(int64_t first, int64_t last, Peak* peaks) {
    const int64_t span = last - first + 1;
    if (first < 0 || span < 1)
        return false;
    if (span < ratio_ || levels_.empty())
        return GetPeakRange(-1, first, span, peaks);
    size_t level = 0;
    int64_t size = ratio_;
    for (; level + 1 < levels_.size() && size * ratio_ <= span; ++level)
        size *= ratio_;
    return levels_[level].ReadBlocks(first / size, (last + 1) / size - first / size, peaks);
}

bool WAVESTREAMCTRLFILE::QueryRangeExact(int64_t first, int64_t end, Peak* peaks) {
    return queryRange(first, end, true, peaks);
}

bool WAVESTREAMCTRLFILE::QueryRangeBlocks(int64_t first, int64_t end, Peak* peaks) {
    return queryRange(first, end, false, peaks);
}

/// From both ends to the middle, with the coarsest blocks that fit.
bool WAVESTREAMCTRLFILE::queryRange(int64_t first, int64_t end, bool withEdges, Peak* peaks) {
    if (first < 0 || end <= first || end > frames_)
        return false;
    std::fill_n(peaks, channels_, Peak::none());
    int level = -1;
    for (; level + 1 < int(levels_.size()); ++level) {
        const int64_t inner = (first + ratio_ - 1) / ratio_, innerEnd = end / ratio_;
        if (inner >= innerEnd)
            break;
        if ((withEdges || level >= 0) &&
            (!addBlocks(level, first, inner * ratio_ - first, peaks) ||
             !addBlocks(level, innerEnd * ratio_, end - innerEnd * ratio_, peaks)))
            return false;
        first = inner;
        end = innerEnd;
    }
    return addBlocks(level, first, end - first, peaks);
}

bool WAVESTREAMCTRLFILE::addBlocks(int level, int64_t first, int64_t count, Peak* peaks) {
    if (count == 0)
        return true;
    piece_.resize(channels_);
    const bool isRead = level < 0 ? GetPeakRange(-1, first, count, piece_.data())
                                  : levels_[size_t(level)].ReadBlocks(first, count, piece_.data());
    for (uint32_t c = 0; isRead && c < channels_; ++c)
        peaks[c].add(piece_[c]);
    return isRead;
}

#include "audio/wavestream/peaks.h"

#include "platform/files/paths.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <string>

namespace {

constexpr size_t kLanes = 16;

struct FileHeader {
    char tag[8] = {'A', 'U', 'D', 'I', 'O', 'T', 'B', 'L'};
    uint32_t version = 1;
    PeakHeader values;
};
static_assert(sizeof(FileHeader) == 24);

/// Lowest and highest of each of 16 columns, over all rows.
void foldRows(const float* samples, size_t rows, float* low, float* high) {
    typedef float Four __attribute__((vector_size(16)));
    Four lows[kLanes / 4], highs[kLanes / 4];
    std::memcpy(lows, low, sizeof lows);
    std::memcpy(highs, high, sizeof highs);
    for (; rows > 0; --rows, samples += kLanes)
        for (size_t i = 0; i < kLanes / 4; ++i) {
            Four row;
            std::memcpy(&row, samples + 4 * i, sizeof row);
            lows[i] = row < lows[i] ? row : lows[i];
            highs[i] = row > highs[i] ? row : highs[i];
        }
    std::memcpy(low, lows, sizeof lows);
    std::memcpy(high, highs, sizeof highs);
}

} // namespace

bool PeakHeader::read(const char16_t* path) {
    FILEREADER file;
    FileHeader header;
    const FileHeader known;
    if (!file.OpenFile(path) || !file.Read(&header, sizeof header, 1) ||
        memcmp(&header, &known, offsetof(FileHeader, values)) != 0)
        return false;
    *this = header.values;
    return ratio >= 2 && channels > 0 && frames > 0;
}

bool PeakHeader::write(const char16_t* path) const {
    FileHeader header;
    header.values = *this;
    FILEWRITER file;
    return file.OpenFile(path) && file.Write(&header, sizeof header, 1) && file.Close();
}

int PeakHeader::levels() const {
    int count = 0;
    for (uint64_t size = ratio; ratio >= 2 && size <= frames; size *= ratio)
        ++count;
    return count;
}

WSTRING PeakHeader::pathOf(const char16_t* rawPath) {
    WSTRING path;
    path.SetPathWithExtension(rawPath, u"tbh");
    return path;
}

WSTRING PeakHeader::levelPath(const char16_t* rawPath, int level) {
    const std::string ending = "_" + std::to_string(level) + ".tbl";
    return WSTRING(rawPath).RemoveExtension().Concat(WSTRING::ConstructFromAnsi(ending.c_str()));
}

bool PEAKLEVELREADER::Open(const char16_t* path, uint64_t blockSize, uint32_t channels,
                           uint32_t frames, size_t memoryLimit) {
    blockSize_ = blockSize;
    channels_ = channels;
    frames_ = frames;
    blocks_ = int64_t(frames / blockSize);
    if (!file_.OpenFileCached(path, memoryLimit))
        return false;
    const uint64_t records = file_.GetSize() / sizeof(Peak);
    if (file_.GetSize() % sizeof(Peak) == 0 && records == uint64_t(blocks_) * channels)
        return true;
    file_.Close();
    return false;
}

bool PEAKLEVELREADER::ReadBlocks(int64_t first, int64_t count, Peak* peaks) {
    if (first < 0 || count < 1 || first >= blocks_ || count > blocks_ - first || channels_ == 0)
        return false;
    buffer_.resize(size_t(count) * channels_);
    if (!file_.Seek(size_t(first) * channels_ * sizeof(Peak)) ||
        !file_.Read(buffer_.data(), sizeof(Peak), buffer_.size()))
        return false;
    std::fill_n(peaks, channels_, Peak::none());
    for (size_t i = 0; i < buffer_.size(); ++i)
        peaks[i % channels_].add(buffer_[i]);
    return true;
}

bool PEAKLEVELREADER::ReadBlockAt(int64_t frame, Peak* peaks) {
    return frame >= 0 && frame < frames_ && ReadBlocks(frame / int64_t(blockSize_), 1, peaks);
}

bool PEAKLEVELREADER::ReadFrameRange(int64_t first, int64_t count, Peak* peaks) {
    if (first < 0 || first >= frames_ || count < 0 || count > frames_)
        return false;
    const auto size = int64_t(blockSize_);
    const int64_t begin = first / size, end = (first + count + size - 1) / size;
    return ReadBlocks(begin, std::max<int64_t>(end - begin, 1), peaks);
}

bool PEAKLEVELWRITER::Create(const char16_t* path, uint32_t inputsPerBlock, uint32_t channels,
                             uint64_t blocks) {
    inputsPerBlock_ = inputsPerBlock;
    channels_ = channels;
    blocks_ = blocks;
    inputs_ = 0;
    written_ = 0;
    low_.assign(channels * std::max<size_t>(1, kLanes / channels), Peak::none().min);
    high_.assign(low_.size(), Peak::none().max);
    return file_.OpenFile(path);
}

void PEAKLEVELWRITER::AddFrames(const float* samples, uint64_t count) {
    while (count > 0) {
        const uint64_t part = std::min<uint64_t>(count, inputsPerBlock_ - inputs_);
        const size_t end = size_t(part) * channels_;
        const size_t quick = low_.size() == kLanes ? end / kLanes * kLanes : 0;
        if (quick > 0)
            foldRows(samples, quick / kLanes, low_.data(), high_.data());
        for (size_t i = quick, lane = 0; i < end; ++i, lane = (lane + 1) % low_.size()) {
            low_[lane] = std::min(low_[lane], samples[i]);
            high_[lane] = std::max(high_[lane], samples[i]);
        }
        samples += end;
        count -= part;
        inputs_ += uint32_t(part);
        if (inputs_ == inputsPerBlock_)
            complete();
    }
}

void PEAKLEVELWRITER::AddPeaks(const Peak* peaks, size_t count) {
    for (; count > 0; --count, peaks += channels_) {
        for (size_t i = 0; i < channels_; ++i) {
            low_[i] = std::min(low_[i], peaks[i].min);
            high_[i] = std::max(high_[i], peaks[i].max);
        }
        if (++inputs_ == inputsPerBlock_)
            complete();
    }
}

void PEAKLEVELWRITER::complete() {
    const size_t first = completed_.size();
    completed_.resize(first + channels_, Peak::none());
    for (size_t lane = 0; lane < low_.size(); lane += channels_)
        for (size_t c = 0; c < channels_; ++c)
            completed_[first + c].add({low_[lane + c], high_[lane + c]});
    std::ranges::fill(low_, Peak::none().min);
    std::ranges::fill(high_, Peak::none().max);
    inputs_ = 0;
}

bool PEAKLEVELWRITER::Flush(std::vector<Peak>* completed) {
    completed->clear();
    completed->swap(completed_);
    written_ += completed->size() / channels_;
    return file_.Write(completed->data(), sizeof(Peak), completed->size());
}

bool PEAKLEVELWRITER::Close() {
    if (written_ == blocks_)
        return file_.Close();
    file_.GiveUp();
    return false;
}

bool PeakTableWriter::Create(const char16_t* rawPath, const PeakHeader& header) {
    GiveUp();
    if (header.ratio < 2 || header.channels == 0)
        return false;
    path_ = rawPath;
    header_ = header;
    // Whatever tables there are belong to an earlier recording.
    std::error_code ignored;
    std::filesystem::remove(platform::nativePath(PeakHeader::pathOf(rawPath).view()), ignored);

    uint64_t blocks = header.frames;
    for (int i = 0; i < header.levels(); ++i) {
        blocks /= header.ratio;
        if (!levels_.emplace_back().Create(PeakHeader::levelPath(rawPath, i), header.ratio,
                                           header.channels, blocks)) {
            GiveUp();
            return false;
        }
    }
    return isOpen_ = true;
}

bool PeakTableWriter::AddFrames(const float* samples, size_t count) {
    std::vector<Peak> completed;
    for (size_t i = 0; i < levels_.size(); ++i) {
        if (i == 0)
            levels_[i].AddFrames(samples, count);
        else
            levels_[i].AddPeaks(completed.data(), completed.size() / header_.channels);
        if (!levels_[i].Flush(&completed))
            return false;
    }
    return isOpen_;
}

bool PeakTableWriter::Finish() {
    bool isGood = isOpen_;
    for (PEAKLEVELWRITER& level : levels_)
        isGood = isGood && level.Close();
    GiveUp();
    return isGood && header_.write(PeakHeader::pathOf(path_));
}

void PeakTableWriter::GiveUp() {
    levels_.clear();
    isOpen_ = false;
}

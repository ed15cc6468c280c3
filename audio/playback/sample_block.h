#pragma once

#include "audio/pcm/float_buffer.h"

#include <algorithm>

/// A ring with the samples of one channel, oldest first. Not locked.
class SAMPLE_BLOCK {
public:
    explicit SAMPLE_BLOCK(int capacity = 0) : data_(size_t(std::max(capacity, 0))) {}

    /// Empties it.
    void SetCapacity(int capacity) {
        data_.resize(size_t(std::max(capacity, 0)));
        position_ = count_ = 0;
    }
    /// Holds `prefill` samples of silence then, and has room for so many more.
    void Reset(int prefill, int headroom) {
        SetCapacity(prefill + headroom);
        WriteSilence(prefill);
    }
    /// Grows where it has to; what it holds stays.
    void MakeRoom(int count) {
        if (GetFree() >= count)
            return;
        FLOAT_BUFFER larger(size_t(count_ + count));
        const int held = count_;
        Read(larger.data(), held);
        data_.swap(larger);
        position_ = 0;
        count_ = held;
    }
    int GetCapacity() const { return int(data_.size()); }
    int GetCount() const { return count_; }
    int GetFree() const { return GetCapacity() - count_; }

    /// Where there is no room, the oldest samples are lost.
    void Write(const float* samples, int count) {
        const int skipped = std::max(0, count - GetCapacity());
        put(count - skipped, [&](float* to, int n) {
            std::copy_n(samples + skipped, n, to);
            samples += n;
        });
    }
    void WriteSilence(int count) {
        put(std::min(count, GetCapacity()), [](float* to, int n) { std::fill_n(to, n, 0.0f); });
    }
    /// All of them, or none and false.
    bool Read(float* out, int count) {
        if (count > count_)
            return false;
        const int first = std::min(count, GetCapacity() - position_);
        std::copy_n(data_.begin() + position_, first, out);
        std::copy_n(data_.begin(), count - first, out + first);
        drop(count);
        return true;
    }

private:
    template <class Fill>
    void put(int count, Fill fill) {
        if (count <= 0)
            return;
        drop(std::max(0, count - GetFree()));
        const int end = (position_ + count_) % GetCapacity();
        const int first = std::min(count, GetCapacity() - end);
        fill(data_.data() + end, first);
        fill(data_.data(), count - first);
        count_ += count;
    }
    void drop(int count) {
        if (count > 0)
            position_ = (position_ + count) % GetCapacity();
        count_ -= count;
    }

    FLOAT_BUFFER data_;
    int position_ = 0, count_ = 0;
};

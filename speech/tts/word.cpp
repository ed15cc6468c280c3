#include "speech/tts/word.h"

namespace tts {

bool TTS_WORD::isNumeral() const {
    static const int number = ClassNumberOf("AC数詞");
    return classNumber == number;
}

void WordChain::clear() {
    words_.assign(1, {});
    words_[0].setClass("AC文頭");
    last_ = 0;
}

int WordChain::append(TTS_WORD word) {
    const int index = size();
    word.prev = last_;
    word.next = -1;
    words_[last_].next = index;
    words_.push_back(std::move(word));
    return last_ = index;
}

void WordChain::close() {
    TTS_WORD end;
    end.setClass("AC文末");
    append(std::move(end));
    append({});
}

int WordChain::insertAfter(int index, TTS_WORD word) {
    const int added = size(), next = words_[index].next;
    word.prev = index;
    word.next = next;
    words_[index].next = added;
    if (next >= 0)
        words_[next].prev = added;
    words_.push_back(std::move(word));
    return added;
}

void WordChain::unlink(int index) {
    const int prev = words_[index].prev, next = words_[index].next;
    if (prev >= 0)
        words_[prev].next = next;
    if (next >= 0)
        words_[next].prev = prev;
}

} // namespace tts

#pragma once
// How the transactions speak to their owners, and the numbers that travel between them.

#include "base/handle.h"

namespace KOVAMEDIA2 {
class MEDIA;
}

enum NoticeKind : int { kNoticeNote = 0, kNoticeFailure = 1 };

/// What a spoken command asks for.
enum VoiceAction : int {
    kVoiceNone = -1,
    kVoicePlayItem = 0,
    kVoiceReadSchedule = 1,
    kVoiceReadFeeds = 2,
    kVoiceReadDiary = 3,
};

/// The owner of a transaction that asks for remote control, and tells when it is refused.
class NoticeListener {
public:
    virtual void OnNotice(int kind, const char16_t* text) = 0;

protected:
    ~NoticeListener() = default;
};

namespace DANCECTRL1 {
class INTERFACECTRL {
public:
    /// The dance has ended by itself.
    virtual void OnDanceEnd() = 0;

protected:
    ~INTERFACECTRL() = default;
};
} // namespace DANCECTRL1

namespace FILETRANS2 {
class INTERFACECTRL {
public:
    virtual void OnItemFailed(const HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA>& media) = 0;

protected:
    ~INTERFACECTRL() = default;
};
} // namespace FILETRANS2

namespace SEQUENCETRANS2 {
class INTERFACECTRL : public FILETRANS2::INTERFACECTRL {
public:
    /// The text is null when the question is withdrawn.
    virtual void OnFeedQuestion(bool show, const char16_t* text) = 0;

protected:
    ~INTERFACECTRL() = default;
};
} // namespace SEQUENCETRANS2

namespace RSSTRANS1 {
class INTERFACECTRL {
public:
    /// The listener has had enough of all feeds.
    virtual void OnReadStopped() = 0;
    /// The listener wants the next item.
    virtual void OnReadNext() = 0;
    virtual void OnFeedQuestion(bool show, const char16_t* text) = 0;

protected:
    ~INTERFACECTRL() = default;
};
} // namespace RSSTRANS1

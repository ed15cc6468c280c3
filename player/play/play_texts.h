#pragma once
// The texts of the play engine in the language modules (texts/playing.txt).

#include "base/program.h"
#include "platform/text/datetime.h"

enum PlayText : int {
    kTextOpeningSound = 170200,
    kTextRecording = 170300,

    kTextPlanAtMinute = 170501,
    kTextNoPlans = 170502,
    kTextPlanAtHour = 170503,
    kTextPictureMinute = 170504,
    kTextPictureHour = 170505,

    kTextFindingItem = 170600,
    kTextEndOfFeeds = 170601,

    kTextSchedulePrefix = 170700,
    kTextScheduleNotice = 170701,
    kTextScheduleConnecting = 170702,
    kTextScheduleTakingControl = 170703,
    kTextScheduleOpeningSpeaker = 170704,
    kTextScheduleNoControl = 170705,
    kTextScheduleAfterName = 170706,

    kTextCardPrefix = 170800,
    kTextCardSeen = 170801,
    kTextCardNoControl = 170803,
    kTextVoicePrefix = 170900,
    kTextVoiceHeard = 170901,
    kTextVoiceNoControl = 170902,
    kTextTouchPrefix = 171100,
    kTextRequestRuns = 171200,
    kTextFileListPrefix = 171800,

    kTextFeedDownloading = 300700,
    kTextFeedSecondsLeft = 300701,
    kTextFeedPreparing = 300702,
    kTextFeedQuestion = 300703,
    kTextFeedFailed = 300704,
    kTextFeedAnnouncement = 300705,
    kTextFeedYes = 300706,
    kTextFeedNo = 300707,
    kTextFeedEntryEnd = 300708,

    kTextDiaryPreparing = 301500,
    kTextPictureDiaryDay = 301501,

    kTextCategoryQuestion = 301800,
    kTextCategoryNone = 301801,
    kTextCategoryEmpty = 301802,
    kTextCategorySecondQuestion = 301803,
    kTextCategoryFirstAnnouncement = 301804, ///< of three
    kTextCategoryGiveUp = 301807,

    kTextDiaryAnnouncement = 302800,
    kTextDiaryNone = 302801,
    kTextDiaryClosing = 302802,
};

/// The title of what is idle.
inline const WSTRING kNoTitle = u"---";
/// Between two parts of a spoken text.
constexpr const char16_t* kBreath = u" . ";

/// A date by a picture of the language module, and in its language whatever the regional settings
/// say: one voice has to speak the whole sentence.
WSTRING spokenDate(PlayText picture, const platform::CalendarTime& time);

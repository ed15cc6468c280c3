#pragma once
// The controls of the window's template (resources/schedule/make_form.py).

enum ScheduleControl {
    kMonthPrevId = 10240,
    kMonthNextId = 10241,
    kMonthCaptionId = 10242,
    kCalendarId = 10243,
    kEventListId = 10244,
    kEventImportId = 10245,
    kEventNewId = 10246,
    kEventEditId = 10247,
    kEventDeleteId = 10248,
    kDiaryFrameId = 10249,
    kDayPrevId = 10251,
    kDayNextId = 10252,
    kDiaryDateId = 10253,
    kDiaryTitleId = 10254,
    kDiaryPhotoId = 10255,
    kRobotNameId = 10257,
    kDaysLabelId = 10258,
    kDaysId = 10259,
    kTimeLabelId = 10260,
    kTimeId = 10261,
    kDistanceLabelId = 10262,
    kDistanceId = 10263,
    kFaceLabelId = 10264,
    kFaceBarId = 10265,
    kBallLabelId = 10266,
    kBallBarId = 10267,
    kBoneLabelId = 10268,
    kBoneBarId = 10269,
    kDeletePhotoId = 10270,
    kUploadId = 10271,
    kRobotCommentId = 10272,
    kOwnerCommentId = 10273,
};

constexpr int kScheduleFormTemplate = 9216;

#include "player/diary/diary_record.h"

#include "player/diary/diary_keys.h"

std::optional<size_t> behaviorField(int code) {
    constexpr int kWalk = diaryCode(u"WALK"), kLast = diaryCode(u"V_QTX4");
    if (code < kWalk || code > kLast)
        return {};
    if (code == kWalk)
        return kFieldBehaviorWalk;
    // The fields have the order of the codes, but WALK stands in their middle.
    const size_t field = kFieldFirstBehavior + size_t(code - kWalk - 1);
    return field < kFieldBehaviorWalk ? field : field + 1;
}

std::optional<size_t> recognitionField(int code) {
    constexpr std::pair<int, size_t> kFields[] = {{diaryCode(u"FACE"), kFieldSeenFace},
                                                  {diaryCode(u"VOICE"), kFieldHeardVoice},
                                                  {diaryCode(u"BALL"), kFieldSeenBall},
                                                  {diaryCode(u"BONE"), kFieldSeenBone},
                                                  {diaryCode(u"TOUCH_ON"), kFieldTouched},
                                                  {diaryCode(u"ECARD"), kFieldSeenCard},
                                                  {diaryCode(u"COLLISION"), kFieldCollision},
                                                  {diaryCode(u"CLIFF"), kFieldSeenCliff},
                                                  {diaryCode(u"FACE_OWNER1"), kFieldSeenOwner1},
                                                  {diaryCode(u"FACE_OWNER2"), kFieldSeenOwner2},
                                                  {diaryCode(u"FACE_OWNER3"), kFieldSeenOwner3}};
    for (const auto& [known, field] : kFields)
        if (known == code)
            return field;
    return {};
}

std::optional<size_t> skillField(int code) {
    switch (code) {
    case diaryCode(u"BALL"):
        return kFieldSkillBall;
    case diaryCode(u"BONE"):
        return kFieldSkillBone;
    case diaryCode(u"WALK"):
        return kFieldSkillWalk;
    default:
        return {};
    }
}

const DIARY_FILE_ENTRY* FindPhotoByPrefix(const PhotoLists& lists, PhotoKind kind,
                                          const char16_t* prefix) {
    for (const DIARY_FILE_ENTRY& photo : lists[kind])
        if (photo.name.view().starts_with(prefix))
            return &photo;
    return nullptr;
}

const DIARY_FILE_ENTRY* FindLatestPhotoOfDay(const PhotoLists& lists, PhotoKind kind, int date) {
    const DIARY_FILE_ENTRY* latest = nullptr;
    for (const DIARY_FILE_ENTRY& photo : lists[kind])
        if (photo.date == date && (!latest || photo.time > latest->time))
            latest = &photo;
    return latest;
}

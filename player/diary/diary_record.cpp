#include "player/diary/diary_record.h"

#include "player/diary/diary_keys.h"

std::optional<size_t> behaviorField(int code) {
    constexpr int kWalk = diaryCode(u"WALK"), kLast = diaryCode(u"V_QTX4");
    if (code < kWalk || code > kLast)
        return {};
    if (code == kWalk)
        return FIELD_BEHAVIOR_WALK;
    // The fields have the order of the codes, but WALK stands in their middle.
    const size_t field = FIELD_FIRST_BEHAVIOR + size_t(code - kWalk - 1);
    return field < FIELD_BEHAVIOR_WALK ? field : field + 1;
}

std::optional<size_t> recognitionField(int code) {
    constexpr std::pair<int, size_t> kFields[] = {{diaryCode(u"FACE"), FIELD_SEEN_FACE},
                                                  {diaryCode(u"VOICE"), FIELD_HEARD_VOICE},
                                                  {diaryCode(u"BALL"), FIELD_SEEN_BALL},
                                                  {diaryCode(u"BONE"), FIELD_SEEN_BONE},
                                                  {diaryCode(u"TOUCH_ON"), FIELD_TOUCHED},
                                                  {diaryCode(u"ECARD"), FIELD_SEEN_CARD},
                                                  {diaryCode(u"COLLISION"), FIELD_COLLISION},
                                                  {diaryCode(u"CLIFF"), FIELD_SEEN_CLIFF},
                                                  {diaryCode(u"FACE_OWNER1"), FIELD_SEEN_OWNER1},
                                                  {diaryCode(u"FACE_OWNER2"), FIELD_SEEN_OWNER2},
                                                  {diaryCode(u"FACE_OWNER3"), FIELD_SEEN_OWNER3}};
    for (const auto& [known, field] : kFields)
        if (known == code)
            return field;
    return {};
}

std::optional<size_t> skillField(int code) {
    switch (code) {
    case diaryCode(u"BALL"):
        return FIELD_SKILL_BALL;
    case diaryCode(u"BONE"):
        return FIELD_SKILL_BONE;
    case diaryCode(u"WALK"):
        return FIELD_SKILL_WALK;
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

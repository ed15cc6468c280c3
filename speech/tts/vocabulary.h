#pragma once
// The names that the accent rule files refer to by number. Their order is part of the file format:
// never insert, remove or reorder.

#include "speech/tts/text.h"

#include <array>

namespace tts {

/// Numbers of one name table that rule files address: forms, parts of speech (from 8), attribute
/// patterns (from 446) and accent conditions (from 545).
inline constexpr int kFirstPartOfSpeech = 8, kFirstAccentCondition = 545;

extern const std::array<const char*, 7> kForms;
extern const std::array<const char*, 438> kPartOfSpeechNames;
extern const std::array<const char*, 98> kPatternNames;
extern const std::array<const char*, 34> kAccentConditions;
extern const std::array<const char*, 682> kAssignableClasses; // the classes that rules can give
extern const std::array<const char*, 727> kActions;
extern const std::array<const char*, 774> kClassNames; // the classes that rules can ask for
extern const std::array<TextPair, 24> kPatternOfCode;

/// Number of a class that is not in kClassNames. No phrase rule is filed under it.
inline constexpr int kUnknownClass = int(kClassNames.size());

/// Position of the class in kClassNames, else kUnknownClass.
int ClassNumberOf(std::string_view accentClass);

/// Position of the pattern in kPatternNames, else -1.
int AtPatternNumber(std::string_view name);

enum class ActionKind {
    Nothing,     // ポーズ, フレーズ1, フレーズ2: no effect on words
    Change,      // 単独変化: the word's own accent
    Fuse,        // 融合: one accent for both words
    Compound,    // 複合
    Join,        // 結合: one phrase, two accents
    FuseCounter, // 助数融合
    Phrase,      // フレーズ[level,pause]: what stands before the phrase
};

struct Action {
    ActionKind kind = ActionKind::Nothing;
    std::string_view formula; // "m1+a2" of 融合(m1+a2)
    std::string_view level;   // "+1" of フレーズ[+1,4]
    int pause = 0;            // 4 of フレーズ[+1,4]
};

/// The action of that number; one without effect when there is none.
const Action& actionOf(int number);

} // namespace tts

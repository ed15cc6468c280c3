#pragma once

#include "base/random.h"
#include "player/diary/diary_tables.h"

/// What the generator chose for a day.
struct DiaryEntry {
    WSTRING text;
    int imageRule = 0;
    WSTRING photoName; ///< on the robot; empty when the picture comes from elsewhere
    WSTRING scribble;  ///< file name; empty for none

    // For `Commit`.
    size_t codeRow = 0, sentence = 0;
    int characterType = 0;
};

/// Chooses a day's sentence, picture and scribble. Weights keep a subject away for a while after it
/// was written about, and the sentences of a group all have their turn before one comes again; both
/// outlast the program, in "DiaryState.dat". For one thread at a time.
class DIARY_TEXTGEN {
public:
    explicit DIARY_TEXTGEN(RandomDraw& draw) : draw_(draw) {}

    /// Returns whether there was a state to go on from. A damaged one is kept under a second name.
    bool Load(DiaryTables tables = DiaryTables::load());
    /// None when no row gives a sentence, none a picture, or the source was cancelled.
    std::optional<DiaryEntry> Generate(const DIARY_RULE_CONTEXT& day);
    /// The entry was written: counts it as used, and saves the state.
    void Commit(const DiaryEntry& entry);

private:
    bool isDrawn(int percent) { return draw_.below(100) < percent; }
    std::optional<DiaryFinding> chooseSubject(const DIARY_RULE_CONTEXT& day, DiaryEntry& entry);
    std::optional<size_t> chooseSentence(const DIARY_CODE_ROW& row, int characterType);
    bool choosePicture(const DIARY_RULE_CONTEXT& day, int imageKind, DiaryEntry& entry);
    WSTRING chooseScribble(int mark);
    ARRAY<size_t> groupOf(const DIARY_CODE_ROW& row, int characterType) const;
    bool readState(std::string_view bytes);
    void saveState() const;

    RandomDraw& draw_;
    DiaryTables tables_;
    ARRAY<int32_t> weights_; ///< of each code row
    ARRAY<uint8_t> used_;    ///< of each sentence
};

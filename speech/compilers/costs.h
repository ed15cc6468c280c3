#pragma once
// Connection and word costs in the form that the analyser adds up: no cost has a sign, a word's
// cost is a percentage of that of its part of speech, and what lies between two phrases depends on
// their dependency classes alone.

#include "speech/compilers/grammar.h"

namespace speech {

class Costs {
public:
    Costs(const Grammar& grammar, const FreeLexicon& lexicon, const std::vector<Word>& words);

    /// What the grammar adds for a word that begins a phrase, or that follows another in one; -1
    /// when it may not.
    int start(int pos) const;
    int step(int from, int to) const;

    /// What lies between two phrases, by the class that ends one and the class that begins the
    /// next.
    int between(int modifying, int receiving) const;

    bool beginsPhrase(int pos) const { return grammar_.parts()[size_t(pos)].receiving != 0; }
    int ofPos(int pos) const { return posCosts_[size_t(pos)]; }
    int percentOf(const Word& word) const;

private:
    void findDebts();
    void scaleWords(const std::vector<Word>& words, bool dependent);
    int deviation(int context, int other) const;
    int connection(const PartOfSpeech& from, const PartOfSpeech& to) const;
    bool mayFollow(const PartOfSpeech& from, const PartOfSpeech& to) const;
    bool isDependent(const PartOfSpeech& part) const;
    int debtOf(int pos) const;
    int paidByWord(const Word& word) const;

    const Grammar& grammar_;
    const FreeLexicon& lexicon_;
    // By part of speech:
    std::vector<int> posCosts_;
    std::vector<int> bases_;      // what its words cost beyond their percentages
    std::vector<int> deviations_; // how much dearer it is than its receiving class says
    std::vector<int> debts_;      // see findDebts()
    std::vector<int> classDebts_; // ... by modifying class
    int phraseShift_ = 0;
};

} // namespace speech

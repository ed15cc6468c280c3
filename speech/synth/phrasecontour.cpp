#include "speech/synth/phrasecontour.h"

namespace synth {

namespace {

constexpr float kQuestionHeight = 1.8f;

/// True when the melody starts low because the phrase before ended low, or there was none.
bool startsLow(const PhrasePlace& place) {
    return place.previousAccent != 0;
}

std::vector<Target> flatMelody(const PhrasePlace& place) {
    const float n = static_cast<float>(place.moras);
    const float opening = startsLow(place) ? 0.09f : 0.36f;
    const bool question = place.isQuestionEnd();
    if (place.moras == 1 && question)
        return {{0.2f, opening}, {1, kQuestionHeight}};

    std::vector<Target> targets = {{0.5f, opening}, {0.9f, 0.36f}};
    const auto add = [&](std::initializer_list<Target> more) {
        targets.insert(targets.end(), more);
    };
    if (place.moras == 1)
        return targets;
    if (!question) {
        add({{1.5f, 0.783f}});
        if (place.moras > 2)
            add({{2.5f, 0.9f}});
        if (place.moras > 3)
            add({{3.5f, 0.81f}, {n - 0.5f, 0.72f}});
        return targets;
    }
    switch (place.moras) {
    case 2:
        add({{1.2f, 0.783f}});
        break;
    case 3:
        add({{1.5f, 0.783f}, {2.2f, 0.9f}});
        break;
    case 4:
        add({{1.5f, 0.783f}, {2.5f, 0.9f}, {3.2f, 0.81f}});
        break;
    default:
        add({{1.5f, 0.783f}, {2.5f, 0.9f}, {3.5f, 0.81f}, {n - 0.8f, 0.72f}});
    }
    add({{n, kQuestionHeight}});
    return targets;
}

std::vector<Target> headHighMelody(const PhrasePlace& place) {
    const float n = static_cast<float>(place.moras);
    std::vector<Target> targets;
    float height = 0.8f;
    if (place.isFirst()) {
        height = place.moras == 2 ? 0.56f : 0.65f;
        targets.push_back({0, height});
    }
    const auto add = [&](std::initializer_list<Target> more) {
        targets.insert(targets.end(), more);
    };
    if (place.moras == 1) {
        add({{0.8f, height}});
    } else if (place.moras == 2) {
        add({{0.5f, height}});
        if (place.isQuestionEnd())
            add({{1.2f, 0}, {2, 2 * height}});
        else
            add({{1.9f, 0}});
    } else {
        add({{0.3f, 0.9f * height}, {0.9f, height}});
        if (place.moras > 3)
            add({{2.8f, 0}});
        if (place.isQuestionEnd())
            add({{n - 0.8f, 0}, {n, 2 * height}});
        else
            add({{n - 0.5f, 0}});
    }
    return targets;
}

std::vector<Target> secondHighMelody(const PhrasePlace& place) {
    const float n = static_cast<float>(place.moras);
    std::vector<Target> targets = {startsLow(place) ? Target{0.7f, 0.2f} : Target{0.5f, 0.5f},
                                   {1.5f, 1}};
    const auto add = [&](std::initializer_list<Target> more) {
        targets.insert(targets.end(), more);
    };
    const bool question = place.isQuestionEnd();
    if (place.moras == 2) {
        add({{1.9f, 1}});
    } else if (place.moras == 3) {
        if (question)
            add({{2.2f, 0}, {3, 2}});
        else
            add({{2.8f, 0}});
    } else {
        if (place.moras > 4)
            add({{3.5f, 0}});
        if (question)
            add({{n - 0.8f, 0}, {n, 2}});
        else
            add({{n - 0.5f, 0}});
    }
    return targets;
}

std::vector<Target> laterHighMelody(const PhrasePlace& place) {
    const float n = static_cast<float>(place.moras), k = static_cast<float>(place.accent);
    std::vector<Target> targets;
    if (place.previousAccent == PhrasePlace::kNoPrevious)
        targets.push_back({0, 0.2f});
    targets.push_back(startsLow(place) ? Target{0.7f, 0.3f} : Target{0.5f, 0.5f});
    const auto add = [&](std::initializer_list<Target> more) {
        targets.insert(targets.end(), more);
    };
    const bool question = place.isQuestionEnd();
    if (place.moras == place.accent + 1) {
        add({{1.5f, place.moras == 4 ? 0.8f : 1.0f}});
        if (question)
            add({{n - 1.2f, 1}, {n - 0.8f, 0.2f}, {n, 2}});
        else
            add({{k - 0.2f, 1}, {k + 0.9f, 0}});
        return targets;
    }
    add({{1.5f, 1}});
    if (place.moras == 3) {
        add({{2.9f, 1}});
        return targets;
    }
    add({{k - 0.2f, 1}});
    if (place.accent < place.moras - 2)
        add({{k + 1.9f, 0}});
    if (question)
        add({{n - 0.8f, 0}, {n, 2}});
    else
        add({{n - 0.5f, 0}});
    return targets;
}

} // namespace

std::vector<Target> melodyOf(const PhrasePlace& place) {
    if (place.moras == 0)
        return {};
    switch (place.accent) {
    case 0:
        return flatMelody(place);
    case 1:
        return headHighMelody(place);
    case 2:
        return secondHighMelody(place);
    default:
        return laterHighMelody(place);
    }
}

std::vector<Target> volumeOf(const PhrasePlace& place, int tagVolume) {
    if (place.moras == 0)
        return {};
    float loud = ((place.strength - 1) * 0.2f + 1) * tagVolume / 100.0f;
    loud *= place.precedingMoras >= 30 ? 0.7f : 1 - place.precedingMoras * 0.01f;
    if (place.isLast && place.mark == '.')
        loud *= 0.8f;
    const float soft = 0.75f * loud;

    const float n = static_cast<float>(place.moras), k = static_cast<float>(place.accent);
    const bool fades = place.isLast && (place.mark == '.' || place.mark == ',');
    std::vector<Target> targets = {{0.2f, loud}};
    const auto add = [&](Target target) { targets.push_back(target); };
    if (place.accent == 1) {
        if (fades && place.moras > 1)
            add({n - 1.5f, soft});
    } else if (place.accent > 1 && place.moras > 4) {
        add({k - 0.5f, loud});
        if (!fades || k + 0.5f < n - 1.5f)
            add({k + 0.5f, soft});
        if (fades && k - 0.5f < n - 1.5f)
            add({n - 1.5f, soft});
    } else {
        if (place.moras > 1)
            add({1.5f, loud});
        if (place.moras > 2)
            add({2.5f, soft});
        if (fades && place.moras > 4)
            add({n - 1.5f, soft});
    }
    add(fades ? Target{n - 0.1f, 0.4f * loud} : Target{n - 0.2f, soft});
    return targets;
}

} // namespace synth

#include "speech/kjx/graph.h"

namespace kjx {

uint16_t Graph::addState() {
    uint16_t s;
    auto* state = cells_.take<KJX_MG_STATE>(s);
    if (!state) {
        ctx_.fail(KJX_CELLS_FULL);
        return kNone;
    }
    state->references = 1;
    return s;
}

bool Graph::addStep(uint16_t to, uint16_t source, uint16_t cell, int cost, int total) {
    KJX_MG_STATE& target = state(to);
    if (target.count) {
        const int best = step(target.head).total, worst = step(target.tail).total;
        if (total >= worst && isPruned(target.count + 1, best, total))
            return true;
    }
    uint16_t t;
    auto* added = cells_.take<KJX_MG_TRANS>(t);
    if (!added)
        return ctx_.fail(KJX_CELLS_FULL);
    added->cost = cost;
    added->total = total;
    added->cell = cell;
    added->source = source;
    if (source != kNone)
        ++state(source).references;
    if (cell != kNone)
        ++(carries_ == Morphs ? cells_.at<KJX_MC_ENTRY>(cell).references
                              : cells_.at<KJX_PC_ENTRY>(cell).references);
    placeStep(target, t);
    if (target.head == t)
        target.best = total;

    const uint16_t worst = target.tail;
    if (target.count > 1 && isPruned(target.count, step(target.head).total, step(worst).total)) {
        unlinkStep(target, worst);
        releaseStep(worst);
    }
    return true;
}

void Graph::placeStep(KJX_MG_STATE& to, uint16_t t) {
    KJX_MG_TRANS& placed = step(t);
    uint16_t before = to.tail;
    while (before != kNone) {
        const KJX_MG_TRANS& other = step(before);
        if (other.mark > placed.mark || (other.mark == placed.mark && other.total <= placed.total))
            break;
        before = other.previous;
    }
    placed.previous = before;
    placed.next = before == kNone ? to.head : step(before).next;
    (before == kNone ? to.head : step(before).next) = t;
    (placed.next == kNone ? to.tail : step(placed.next).previous) = t;
    ++to.count;
}

void Graph::unlinkStep(KJX_MG_STATE& to, uint16_t t) {
    const KJX_MG_TRANS& gone = step(t);
    (gone.previous == kNone ? to.head : step(gone.previous).next) = gone.next;
    (gone.next == kNone ? to.tail : step(gone.next).previous) = gone.previous;
    --to.count;
}

void Graph::releaseStep(uint16_t t) {
    const KJX_MG_TRANS gone = step(t);
    cells_.give(t);
    if (gone.source != kNone)
        releaseState(gone.source);
    if (gone.cell == kNone)
        return;
    if (carries_ == Morphs)
        releaseMorph(ctx_, gone.cell);
    else
        releasePhrase(ctx_, gone.cell);
}

void Graph::releaseState(uint16_t s) {
    KJX_MG_STATE& gone = state(s);
    if (--gone.references)
        return;
    for (uint16_t t = gone.head; t != kNone;) {
        const uint16_t next = step(t).next;
        releaseStep(t);
        t = next;
    }
    cells_.give(s);
}

void releasePhrase(KJX_CONTEXT& ctx, uint16_t cell) {
    auto& phrase = ctx.cells.at<KJX_PC_ENTRY>(cell);
    if (--phrase.references)
        return;
    Graph morphs(ctx, Graph::Morphs, ctx.settings.morphPruning);
    for (uint16_t s = phrase.states; s != kNone;) {
        const uint16_t next = morphs.state(s).next;
        morphs.releaseState(s);
        s = next;
    }
    ctx.cells.give(cell);
}

} // namespace kjx

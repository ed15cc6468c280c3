#include "schedule/records.h"

namespace {

constexpr BSTR QZS_DIARYINFO::*kDiaryTexts[] = {&QZS_DIARYINFO::title, &QZS_DIARYINFO::kovaname,
                                                &QZS_DIARYINFO::photo, &QZS_DIARYINFO::kovacomment,
                                                &QZS_DIARYINFO::usercomment};

} // namespace

HRESULT QZSEventInit(QZS_EVENT* pv) {
    if (!pv)
        return E_POINTER;
    *pv = {.iconid = kQzsNoIcon};
    return S_OK;
}

HRESULT QZSEventCopy(QZS_EVENT* pd, const QZS_EVENT* ps) {
    if (!pd || !ps)
        return E_POINTER;
    *pd = *ps;
    pd->name = SysAllocString(ps->name);
    return S_OK;
}

HRESULT QZSEventClear(QZS_EVENT* pv) {
    if (!pv)
        return E_POINTER;
    SysFreeString(pv->name);
    return QZSEventInit(pv);
}

HRESULT QZSDiaryInfoInit(QZS_DIARYINFO* pv) {
    if (!pv)
        return E_POINTER;
    *pv = {};
    return S_OK;
}

HRESULT QZSDiaryInfoCopy(QZS_DIARYINFO* pd, const QZS_DIARYINFO* ps) {
    if (!pd || !ps)
        return E_POINTER;
    *pd = *ps;
    for (const auto text : kDiaryTexts)
        pd->*text = SysAllocString(ps->*text);
    return S_OK;
}

HRESULT QZSDiaryInfoClear(QZS_DIARYINFO* pv) {
    if (!pv)
        return E_POINTER;
    for (const auto text : kDiaryTexts)
        SysFreeString(pv->*text);
    return QZSDiaryInfoInit(pv);
}

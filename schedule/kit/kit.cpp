#include "schedule/kit/kit.h"

#include "schedule/kit/edit.h"
#include "schedule/kit/iconpicker.h"
#include "schedule/kit/monthcalendar.h"
#include "schedule/kit/multilinelist.h"
#include "schedule/kit/staticcontrols.h"

void RegisterKitClasses() {
    KitWindow::registerClass<CQZStatic>(WC_QZSTATIC);
    KitWindow::registerClass<CQZIconBar>(WC_QZICONBAR);
    KitWindow::registerClass<CQZPicture>(WC_QZPICTURE);
    KitWindow::registerClass<CQZEdit>(WC_QZEDIT, WC_EDIT);
    KitWindow::registerClass<CQZMonthCalendar>(WC_QZMONTHCAL);
    KitWindow::registerClass<CQZMultiLineList>(WC_QZMULTILINELIST, WC_LISTVIEW);
    KitWindow::registerClass<CQZIconPicker>(WC_QZICONPICK);
    KitWindow::registerClass<CQZIconPickerDropDown>(CQZIconPickerDropDown::kClassName);
}

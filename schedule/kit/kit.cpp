#include "schedule/kit/kit.h"

#include "schedule/kit/edit.h"
#include "schedule/kit/iconpicker.h"
#include "schedule/kit/monthcalendar.h"
#include "schedule/kit/multilinelist.h"
#include "schedule/kit/staticcontrols.h"

void RegisterKitClasses() {
    KitWindow::registerClass<CQZStatic>(kQzStaticClass);
    KitWindow::registerClass<CQZIconBar>(kQzIconBarClass);
    KitWindow::registerClass<CQZPicture>(kQzPictureClass);
    KitWindow::registerClass<CQZEdit>(kQzEditClass, WC_EDIT);
    KitWindow::registerClass<CQZMonthCalendar>(kQzMonthCalendarClass);
    KitWindow::registerClass<CQZMultiLineList>(kQzMultiLineListClass, WC_LISTVIEW);
    KitWindow::registerClass<CQZIconPicker>(kQzIconPickerClass);
    KitWindow::registerClass<CQZIconPickerDropDown>(CQZIconPickerDropDown::kClassName);
}

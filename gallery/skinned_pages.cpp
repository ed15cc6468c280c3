// Pages of what is drawn from pictures.
#include "gallery/pages.h"

#include "ui/controls/basiccontrols.h"
#include "ui/skin/dividewnd2.h"
#include "ui/skin/gauges.h"
#include "ui/skin/imagebutton.h"
#include "ui/skin/imagevaluesimplewnd2.h"
#include "ui/skin/imagewnd2.h"
#include "ui/skin/xycontrolwnd1.h"

namespace gallery {
namespace {

class Buttons : public Page {
    void build() override {
        caption(24, 20, words(u"Push buttons", u"押しボタン"));
        int x = 24, id = 100;
        for (const char16_t* name :
             {u"PREV_BUTTON", u"PLAY_BUTTON", u"NEXT_BUTTON", u"RECORD_BUTTON"}) {
            const int columns = name == std::u16string(u"PLAY_BUTTON") ? 2 : 1;
            SIZE size;
            button(name, ImageButtonKind::Push, columns, x, 42, id++).GetWindowSize(&size);
            x += size.cx + 8;
        }
        caption(260, 20, words(u"Disabled", u"使用不可"));
        button(u"PREV_BUTTON", ImageButtonKind::Push, 1, 260, 42, id++).Enable(false);
        button(u"RECORD_BUTTON", ImageButtonKind::Push, 1, 306, 42, id++).Enable(false);

        caption(24, 104,
                words(u"Switch: each click turns it over", u"スイッチ：クリックで切り替え"));
        button(u"SOUND_BUTTON", ImageButtonKind::Toggle, 2, 24, 126, id++);
        button(u"SOUND_BUTTON", ImageButtonKind::Toggle, 2, 70, 126, id++).SetCheck(true);

        caption(24, 188,
                words(u"Stay down until the program releases them", u"押したままになるボタン"));
        for (int i = 0; i < 4; ++i)
            button(u"TAB" + std::u16string(1, u'0' + i) + u"_BUTTON", ImageButtonKind::StaysDown, 1,
                   24 + i * 52, 210, id++)
                .SetCheck(i == 1);

        caption(24, 276, words(u"Three states, one after the other", u"三つの状態を順に表示"));
        auto& eye = add<IMAGE3STATE_BUTTON1::XS_IMAGEBUTTON>();
        eye.Register(nullptr);
        eye.SetImageSheet(picture(u"EYE_BUTTON").ref());
        eye.SetToolTipText(words(u"Camera picture", u"カメラ画像"));
        eye.Create(0, kChild, 24, 298, this, id++);
    }

    XS_IMAGEBUTTON_imagebutton2& button(const std::u16string& name, ImageButtonKind kind,
                                        int columns, int x, int y, int id) {
        auto& result = add<XS_IMAGEBUTTON_imagebutton2>();
        result.RegisterClass(nullptr, kind);
        result.SetVariantCount(columns);
        if (kind == ImageButtonKind::Toggle)
            result.SetDisabledVariant(1);
        result.SetImageSheet(picture(name).ref(), false);
        result.SetAnimation(30, 5);
        result.SetToolTipText(words(u"A button", u"ボタン"));
        result.Create(0, kChild, x, y, this, id);
        return result;
    }
};

class Values : public Page, XYCONTROLWND1::INTERFACECTRL {
    void build() override {
        caption(24, 20, words(u"Slider", u"スライダー"));
        auto& slider = add<IMAGEVALUESIMPLEWND2::XS_IMAGEVALUEWND>();
        slider.Register(nullptr);
        slider.SetPartImage(0, picture(u"SLIDER_BASE").ref());
        slider.SetPartImage(1, picture(u"SLIDER_KNOB").ref());
        slider.SetPartImage(2, picture(u"SLIDER_HELD").ref());
        slider.SetToolTipText(words(u"Volume", u"音量"));
        slider.CreateWnd(0, kChild, 20, 40, this, 200);
        slider.SetValue(0.6);

        caption(24, 84,
                words(u"Pad: a double click centres it", u"パッド：ダブルクリックで中央へ"));
        for (const int x : {24, 174}) {
            auto& pad = add<XYCONTROLWND1::XS_XYCONTROLWND>();
            pad.RegisterClass(nullptr, this, RGB(62, 92, 100), RGB(62, 92, 100), {5, 5, 5, 5});
            for (int state = 0; state < 4; ++state) {
                const std::u16string digit(1, char16_t(u'0' + state));
                pad.SetBaseImage(state, picture(u"PAD_BASE" + digit).ref());
                pad.SetKnobImage(state, picture(u"PAD_KNOB" + digit).ref());
            }
            pad.Create(0, kChild, x, 106, this, 201);
            pad.SetPosition(0.4, 0.3, 0, 0, true);
            pad.Enable(x == 24);
        }

        caption(360, 20, words(u"Lights", u"インジケーター"));
        for (int i = 0; i < 3; ++i) {
            auto& lights = add<IMAGEINDICATEWND2::XS_IMAGEINDICATEWND>();
            lights.Register(nullptr, 8);
            lights.SetImage(picture(u"LIGHTS").ref());
            lights.Create(0, kChild, 360 + i * 30, 42, this, 202);
            lights.SetLevel(i * 0.4 + 0.1);
        }

        caption(500, 20, words(u"Battery: no report, good, low", u"電池：不明・通常・残りわずか"));
        for (int state = 0; state < 3; ++state) {
            auto& battery = add<BATTERYLEVELWND1::XS_BATTERYLEVELWND>();
            battery.Register(nullptr);
            battery.SetImage(picture(u"BATTERY").ref());
            battery.Create(0, kChild, 500, 44 + state * 20, this, 203);
            battery.SetState(state);
            battery.SetValue(state == 2 ? 0.2 : 0.8);
            battery.SetBlink(state == 2);
        }

        caption(360, 150, words(u"Pulse", u"パルス"));
        for (int i = 0; i < 3; ++i) {
            auto& pulse = add<PULSEIMAGEWND1::XS_PULSEIMAGEWND>();
            pulse.Register(nullptr);
            pulse.SetImage(picture(u"PULSE0").ref());
            pulse.AddImage(picture(u"PULSE1").ref());
            pulse.AddImage(picture(u"PULSE2").ref());
            pulse.Create(0, kChild, 360 + i * 106, 172, this, 204);
            pulse.SetImageIndex(i);
            pulse.SetSpeed(i * 4);
            pulse.SetLoop(1);
        }
    }

    void position(const char16_t* what, double x, double y) {
        say(std::u16string(what) +
            platform::toWide(" " + std::to_string(x) + ", " + std::to_string(y)));
    }
    void OnPadDrag(int, double x, double y) override { position(u"drag", x, y); }
    void OnPadDragEnd(int, double x, double y) override { position(u"drag ended at", x, y); }
    void OnPadDragBegin(int, double, double) override {}
    void OnPadCenter(int, double x, double y) override { position(u"centre", x, y); }
};

class Pictures : public Page {
    void build() override {
        caption(24, 20,
                words(u"Picture with a caption: fit, stretched, centred",
                      u"見出し付き画像：全体・伸縮・中央"));
        for (int i = 0; i < 3; ++i) {
            auto& image = add<IMAGEWND2::XS_IMAGEWND>();
            image.RegisterClass(nullptr);
            image.SetImage(picture(u"PAD_BASE0").ref(), false);
            image.SetImageMode(i == 0 ? 2 : i == 1 ? 1 : 0, false);
            image.SetCaption(words(u"caption", u"見出し"), false);
            image.SetTextColor(RGB(255, 255, 255), false);
            image.SetOutlineColor(RGB(12, 74, 84), false);
            image.SetOutlined(true, false);
            image.Create(0, kChild, 24 + i * 134, 42, 120, 90, this, 300 + i);
        }

        caption(24, 152, words(u"Text", u"文字"));
        const struct {
            const char16_t *english, *japanese;
            int height;
            COLORREF color;
        } texts[] = {
            {u"Small text stays readable at twelve pixels.",
             u"十二ピクセルの小さな文字も読みやすく。", 12, RGB(233, 238, 242)},
            {u"Connected to the robot, 12:34", u"ロボットと接続しました　12:34", 14,
             RGB(139, 230, 234)},
            {u"Battery is low", u"電池の残りがわずかです", 18, RGB(242, 178, 92)},
        };
        int y = 174;
        for (const auto& text : texts) {
            auto& label = add<XS_COLORSTATICWND_staticwnd1>();
            label.RegisterClass(nullptr);
            TEXTCOLOR_graphobj1 form(text.height);
            form.SetTextColor(text.color);
            label.SetTextForm(form);
            label.Create(0, kChild, words(text.english, text.japanese), 24, y, 380, text.height + 8,
                         this, 310);
            y += text.height + 12;
        }

        caption(24, 276, words(u"Two panes; drag the bar", u"二つの領域：境界を動かせます"));
        AddCommandCallback(320, kAnyCode, &Pictures::placePanes);
        divider_.Register(nullptr, true, 150, RGB(98, 114, 128), 4);
        divider_.SetLimits(60, 60);
        divider_.Create(0, kChild, 24, 298, 390, 90, this, 320);
        TEXTCOLOR_graphobj1 form;
        form.SetTextColor(RGB(233, 238, 242));
        form.backgroundColor = RGB(23, 28, 34);
        form.transparent = false;
        for (XS_COLORSTATICWND_staticwnd1& pane : panes_) {
            pane.RegisterClass(nullptr);
            pane.SetTextForm(form);
            pane.Create(0, kChild, words(u" A pane", u" 領域"), 0, 0, 0, 0, &divider_, 0);
        }
        placePanes();

        caption(440, 20, words(u"Drawn on a surface", u"描画"));
        drawing_.RegisterClass(nullptr, u"GalleryDrawing1");
        drawing_.Create(0, u"", kChild, 440, 42, 240, 346, this, 0, 330);
        drawShapes(drawing_.GetSurface());
        drawing_.Redraw();
    }

    void placePanes() {
        RECT rects[2];
        divider_.GetPaneRects(&rects[0], &rects[1]);
        for (int i = 0; i < 2; ++i)
            panes_[i].Move(rects[i].left, rects[i].top, rects[i].width(), rects[i].height());
    }

    static void drawShapes(XS_VIDEO_video3& surface) {
        const COLORREF light = RGB(139, 230, 234), warm = RGB(242, 178, 92);
        surface.Clear(RGB(23, 28, 34));
        for (int i = 0; i < 240; i += 20) {
            surface.DrawLine(i, 0, i, 346, PENOBJ(RGB(38, 46, 55)));
            surface.DrawLine(0, i, 240, i, PENOBJ(RGB(38, 46, 55)));
        }
        surface.DrawPie(70, 70, 46, 0.6, 1.9, PENOBJ(light), BRUSHOBJ(RGB(24, 84, 92)));
        surface.DrawArrow(130, 110, 216, 30, 12, 60, PENOBJ(warm, 2));
        surface.DrawFrame({20, 136, 110, 176}, PENOBJ(light, 2));
        surface.DrawFocusRect({130, 136, 220, 176});
        const ui::Image image = picture(u"SPLASH");
        const platform::PointF corners[] = {{28, 200}, {206, 216}, {190, 306}, {46, 282}};
        const platform::PointF texture[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        surface.DrawTexturedPolygon(image.ref(), corners, texture, 4, 220);
        TEXTCOLOR_graphobj1 outline(16), fill(16);
        outline.SetTextColor(RGB(0, 30, 0));
        fill.SetTextColor(RGB(200, 255, 200));
        surface.DrawOutlinedText({120, 318}, words(u"Outlined 42", u"縁取り 42"), outline, fill,
                                 TextAlign::Center);
    }

    XS_DIVIDEWND_dividewnd2 divider_;
    XS_COLORSTATICWND_staticwnd1 panes_[2];
    XS_VIDEOWND_wndtype1base2 drawing_;
};

} // namespace

std::vector<std::unique_ptr<Page>> makePages() {
    std::vector<std::unique_ptr<Page>> pages;
    pages.push_back(std::make_unique<Buttons>());
    pages.push_back(std::make_unique<Values>());
    pages.push_back(std::make_unique<Pictures>());
    pages.push_back(makeControlsPage());
    pages.push_back(makeListsPage());
    pages.push_back(makeDialogsPage());
#ifdef WITH_SOUND
    pages.push_back(makeSoundPage());
#endif
#ifdef WITH_MODEL
    pages.push_back(makeModelPage());
#endif
    return pages;
}

} // namespace gallery

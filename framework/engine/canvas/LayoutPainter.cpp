/*
 * Paints a layout as a colour, a sprite or a picture, and for colours and pictures adds a border
 * on top. A picture is cut separately along each axis into a list of Cuts, which pair a stretch of
 * the picture with the stretch it has to fill. PaintPicture picks the cuts by style and crosses
 * each row with each column, and DrawPart draws one such cell. Nothing is kept between calls.
 */
#include "framework/engine/canvas/LayoutPainter.h"

#include <algorithm>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis::Engine3D::Canvas {

using GUI::Data::UILayoutMeta;
using GUI::Data::UILayoutStyle;
using GUI::Display::Color;
using GUI::Display::Graphics;

namespace {

// A stretch of the picture, and the stretch of the rectangle that it fills.
struct Cut {
    // Measured in the picture's own units. DrawPart leaves out a cut whose length is 0 or less,
    // here or in the target, so the cutting functions may return such cuts.
    float From = 0, FromLength = 0;
    float To = 0, ToLength = 0;
    bool IsMirrored = false;
};
using Cuts = std::vector<Cut>;

Cuts Whole(float from, float to) {
    return {{0, from, 0, to}};
}
// Two edges that keep their size as far as there is room, and what lies between them.
Cuts Three(float from, float to, float first, float last) {
    // Edges of 20 and 30 in a room of 100 keep their size and leave 50 for the middle. In a room
    // of 25 the factor is 0.5, so they shrink to 10 and 15 and the middle gets 0. The lower limit
    // of 1e-3 prevents a division by zero when both edges are 0.
    const float fitting = std::min(1.0f, to / std::max(first + last, 1e-3f));
    const float start = first * fitting, end = to - last * fitting;
    return {{0, first, 0, start},
            {first, from - first - last, start, end - start},
            {from - last, last, end, to - end}};
}
// Like Three, but the last edge is the first one, mirrored.
Cuts FirstTwice(float from, float to, float first) {
    // Three supplies the target places, and only the sources are replaced. With a picture of 40,
    // an edge of 10 and a room of 100, 0 to 10 stays as it is, 10 to 40 fills 10 to 90, and 0 to
    // 10 is used again, mirrored, for 90 to 100.
    Cuts cuts = Three(from, to, first, first);
    cuts[1] = {first, from - first, cuts[1].To, cuts[1].ToLength};
    cuts[2] = {0, first, cuts[2].To, cuts[2].ToLength, true};
    return cuts;
}
Cuts Mirrored(float from, float to) {
    return {{0, from, 0, to / 2}, {0, from, to / 2, to / 2, true}};
}
// The picture keeps its size. One that is larger than the room gets a negative start and sticks
// out equally on both sides: 100 in a room of 60 starts at -20.
Cuts Centred(float from, float to) {
    return {{0, from, (to - from) / 2, from}};
}

void DrawPart(Graphics& g, const Cut& x, const Cut& y) {
    if (x.ToLength <= 0 || y.ToLength <= 0 || x.FromLength <= 0 || y.FromLength <= 0) return;
    g.PushTransform();
    // For a mirrored cut, the origin moves to the far end and the axis is turned round there. A
    // cut at 90 with a length of 10 is therefore drawn from 100 back to 90.
    g.Translate(x.To + (x.IsMirrored ? x.ToLength : 0), y.To + (y.IsMirrored ? y.ToLength : 0));
    g.Scale(x.IsMirrored ? -1.0f : 1.0f, y.IsMirrored ? -1.0f : 1.0f);
    g.DrawImageRegion(x.From, y.From, x.FromLength, y.FromLength, 0, 0, x.ToLength, y.ToLength);
    g.PopTransform();
}

void PaintPicture(Graphics& g, const UILayoutMeta& layout, const GUI::Display::Image& image, float width,
                  float height) {
    const auto w = static_cast<float>(image.Width()), h = static_cast<float>(image.Height());
    const auto left = static_cast<float>(layout.ClipL), right = static_cast<float>(layout.ClipR);
    const auto top = static_cast<float>(layout.ClipT), bottom = static_cast<float>(layout.ClipB);
    // An axis that the style does not mention keeps this single cut and is stretched as a whole.
    Cuts across = Whole(w, width), down = Whole(h, height);
    bool hasMiddle = true;
    switch (layout.Style) {
        case UILayoutStyle::IMAGE_STYLE_ALL_8:
            hasMiddle = false;
            [[fallthrough]];
        case UILayoutStyle::IMAGE_STYLE_ALL_9:
            across = Three(w, width, left, right);
            down = Three(h, height, top, bottom);
            break;
        case UILayoutStyle::IMAGE_STYLE_H_012:
            across = Three(w, width, left, right);
            break;
        case UILayoutStyle::IMAGE_STYLE_V_036:
            down = Three(h, height, top, bottom);
            break;
        case UILayoutStyle::IMAGE_STYLE_HLM:
            across = FirstTwice(w, width, left);
            break;
        case UILayoutStyle::IMAGE_STYLE_VTM:
            down = FirstTwice(h, height, top);
            break;
        case UILayoutStyle::IMAGE_STYLE_BACK_4_CENTER:
            across = Centred(w, width);
            down = Centred(h, height);
            break;
        case UILayoutStyle::IMAGE_STYLE_FLIP_X:
            across = Mirrored(w, width);
            break;
        case UILayoutStyle::IMAGE_STYLE_FLIP_Y:
            down = Mirrored(h, height);
            break;
        default:
            break;
    }
    for (std::size_t row = 0; row < down.size(); ++row)
        for (std::size_t column = 0; column < across.size(); ++column)
            if (hasMiddle || row != 1 || column != 1) DrawPart(g, across[column], down[row]);
}

void PaintSprite(Graphics& g, const std::string& name, GUI::RichText::PictureStore& pictures, float width,
                 float height) {
    const auto parts = CUtils::Split(name, ',');
    const auto resource = pictures.LoadResource(std::string(parts[0]));
    const auto sprite = resource && parts.size() > 1 ? resource->GetSpriteMeta(parts[1]) : nullptr;
    int animation = 0;
    if (parts.size() > 2) TryParseNumber(parts[2], animation);
    // Without a resource, a sprite or bounds, nothing is drawn. Otherwise the middle of the
    // visible bounds lands on the middle of the rectangle: with a width of 100 and a median of 10,
    // the sprite is placed at x = 40.
    const auto bounds = sprite ? sprite->getVisibleBounds(animation) : std::nullopt;
    if (bounds)
        sprite->render(g, animation, 0, width / 2 - bounds->MedianX(), height / 2 - bounds->MedianY());
}

}  // namespace

void PaintLayout(Graphics& g, const UILayoutMeta& layout, GUI::RichText::PictureStore& pictures, float width,
                 float height) {
    // This case and the sprite return early, so neither gets a border. A picture that cannot be
    // loaded still does.
    if (layout.Style == UILayoutStyle::NULL_) return;
    if (layout.Style == UILayoutStyle::SPRITE)
        return PaintSprite(g, layout.SpriteName.Str(), pictures, width, height);
    if (layout.Style == UILayoutStyle::COLOR) {
        g.SetColor(Color::ToRGBA(layout.BackColorARGB));
        g.FillRect(0, 0, width, height);
    } else if (const auto image =
                   layout.ImageName.IsNullOrEmpty() ? nullptr : pictures.LoadImage(layout.ImageName.Str())) {
        g.BeginImage(image);
        PaintPicture(g, layout, *image, width, height);
    }
    if (layout.BorderSize > 0) {
        g.PushPen();
        g.SetPenSize(static_cast<float>(layout.BorderSize));
        g.SetColor(Color::ToRGBA(layout.BorderColorARGB));
        g.DrawRect(0, 0, width, height);
        g.PopPen();
    }
}

}  // namespace Varnis::Engine3D::Canvas

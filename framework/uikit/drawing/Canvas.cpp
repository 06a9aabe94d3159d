/*
 * Turns drawing calls into one overlay of points, triangles and layers. Between Begin and End,
 * shapes add their points in fours, placed and coloured by the top of states_, and AddItem hands
 * them to a batch with the same texture, mixing, greyness and clip. A batch may gain items until
 * End, so the triangles are written there, one layer for each batch. Scene objects and blurs get
 * batches of their own, which no later item may slip below. Begin must come first, since it lays
 * the bottom state that the other methods read.
 */
#include "framework/uikit/drawing/Canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/uikit/packages/Plans.h"
#include "framework/uikit/text/Paragraph.h"
#include "platform/engine/scene/Layers.h"

namespace Kui {

using Engine::Overlay;

namespace {

// How many batches back a new item looks for one that it can join.
constexpr int FurthestBatch = 12;

// Multiplies two shares of 255 and rounds to the nearest: 255 leaves the other value as it is, and
// 128 times 128 gives 64.
std::uint8_t Times(std::uint8_t a, std::uint8_t b) {
    return static_cast<std::uint8_t>((a * b + 127) / 255);
}
Colour Times(const Colour& a, const Colour& b) {
    return {Times(a.R, b.R), Times(a.G, b.G), Times(a.B, b.B), Times(a.A, b.A)};
}

}  // namespace

void Canvas::Begin(const Affine& toScreen, const Vector2& screen) {
    overlay_.Clear();
    screen_ = {0, 0, screen.X, screen.Y};
    items_.clear();
    batches_.clear();
    blurs_.clear();
    // Batches before this index take no more items.
    firstOpen_ = 0;
    clips_.clear();
    states_.clear();
    // WriteLetters also reads this bottom state, to learn at which scale letters rest.
    states_.push_back({.ToScreen = toScreen});
    for (const auto& glyphs : glyphs_) glyphs->Atlas().BeginFrame();
    lacksLetters_ = false;
}

void Canvas::End() {
    for (const Batch& batch : batches_) {
        const auto start = static_cast<std::uint32_t>(overlay_.Triangles.size());
        // The points of a batch may be scattered among those of others, so its items are chained
        // by Next, in the order of drawing. A negative index ends the chain.
        for (int i = batch.First; i >= 0; i = items_[i].Next)
            for (std::uint32_t corner = items_[i].FirstPoint, count = items_[i].Rectangles; count > 0;
                 --count, corner += 4)
                for (const std::uint32_t next : {0, 1, 2, 0, 2, 3})
                    overlay_.Triangles.push_back(corner + next);
        const Rectangle& clip = batch.Way.Clip;
        // Batches without items get a layer too, with a Count of 0. FollowObjects finds layers by
        // the index of their batch, and Blurred counts batches, so the two lists must stay in
        // step.
        overlay_.Layers.push_back({.Start = start,
                                   .Count = static_cast<std::uint32_t>(overlay_.Triangles.size()) - start,
                                   .Picture = batch.Texture,
                                   .Mix = batch.Way.Mix,
                                   .IsGrey = batch.Way.IsGrey,
                                   .IsClipped = batch.Way.IsClipped,
                                   .Clip = {clip.X, clip.Y, clip.Width, clip.Height},
                                   .Object = batch.Object,
                                   .Blur = batch.Blur,
                                   .Blurred = batch.Blurred});
    }
    // This writes into the layers, so they must exist by now.
    FollowObjects();
    for (const auto& glyphs : glyphs_) glyphs->Update();
}

// The effects of nested nodes multiply: alpha 0.5 inside alpha 0.5 gives 0.25. Greyness cannot be
// undone further in.
void Canvas::Enter(const Affine& toParent, float alpha, const Colour& tint, bool isGrey) {
    const State outer = states_.back();
    states_.push_back(
        {outer.ToScreen * toParent, outer.Alpha * alpha, Times(outer.Tint, tint), outer.IsGrey || isGrey});
}

// Clips are kept in screen coordinates and can only shrink from one level to the next. A turned
// area clips by the upright rectangle around it.
void Canvas::EnterClip(const Rectangle& area) {
    const Rectangle clip = states_.back().ToScreen(area);
    clips_.push_back(clips_.empty() ? clip : Rectangle::Intersect(clips_.back(), clip));
}

Colour Canvas::Mixed(const Colour& colour) const {
    Colour mixed = Times(colour, states_.back().Tint);
    // Alpha has to lie between 0 and 1, so that the product fits into eight bits.
    mixed.A = static_cast<std::uint8_t>(std::lround(static_cast<float>(mixed.A) * states_.back().Alpha));
    return mixed;
}

// Whatever was drawn before is invisible below an opaque rectangle over the whole screen, so the
// overlay starts anew. Callers pass the mixed colour, and must read their first point after this
// call, since it may remove the points so far.
void Canvas::DropWhatIsHiddenBy(const Rectangle& area, const Colour& colour, Mix mix) {
    const Affine& toScreen = states_.back().ToScreen;
    const bool isStraight = toScreen.Right.Y == 0 && toScreen.Down.X == 0;
    // Added colours let the ground shine through. A turned area may be smaller than the rectangle
    // around it, so it proves nothing. An open blur has its index in blurs_, which would point
    // nowhere once the batches are gone.
    if (colour.A < 255 || mix == Mix::Add || !isStraight || !blurs_.empty()) return;
    Rectangle covered = toScreen(area);
    if (!clips_.empty()) covered = Rectangle::Intersect(covered, clips_.back());
    // A pixel is covered if its middle is, so rounding errors do not matter.
    covered.Inflate(0.25f, 0.25f);
    if (!covered.Contains(screen_)) return;
    overlay_.Clear();
    overlay_.CoversScreen = true;
    items_.clear();
    batches_.clear();
    firstOpen_ = 0;
}

// Adds the corners clockwise from the upper left. End relies on this order for its two triangles,
// and ColourCorners for its colours.
void Canvas::AddRectangle(const Affine& toScreen, const Rectangle& area, const Vector2& upperLeft,
                          const Vector2& lowerRight, const Colour& colour) {
    const auto add = [&](float x, float y, float u, float v) {
        overlay_.Points.push_back({toScreen(Vector2(x, y)), {u, v}, colour});
    };
    add(area.Left(), area.Top(), upperLeft.X, upperLeft.Y);
    add(area.Right(), area.Top(), lowerRight.X, upperLeft.Y);
    add(area.Right(), area.Bottom(), lowerRight.X, lowerRight.Y);
    add(area.Left(), area.Bottom(), upperLeft.X, lowerRight.Y);
}

// Makes one item of the points from firstPoint to the end. Their number must be a multiple of
// four, since an item counts rectangles.
void Canvas::AddItem(std::uint32_t firstPoint, const std::shared_ptr<const Engine::Texture>& texture,
                     Overlay::Mix mix) {
    const auto count = static_cast<std::uint32_t>(overlay_.Points.size()) - firstPoint;
    if (count == 0) return;
    Vector2 first = overlay_.Points[firstPoint].Place, last = first;
    for (const Overlay::Point& point : std::span(overlay_.Points).subspan(firstPoint)) {
        first = {std::min(first.X, point.Place.X), std::min(first.Y, point.Place.Y)};
        last = {std::max(last.X, point.Place.X), std::max(last.Y, point.Place.Y)};
    }
    Rectangle area(first.X, first.Y, last.X - first.X, last.Y - first.Y);
    Way way{.Texture = texture.get(), .Mix = mix, .IsGrey = states_.back().IsGrey};
    if (!clips_.empty()) {
        // These points are the last ones, so an item that is clipped away completely can simply be
        // cut off again.
        if (!clips_.back().Intersects(area)) return overlay_.Points.resize(firstPoint);
        // An item that lies inside completely needs no clip, and joins others more easily.
        if (!clips_.back().Contains(area)) {
            way.IsClipped = true;
            way.Clip = clips_.back();
            area = Rectangle::Intersect(area, clips_.back());
        }
    }
    Batch& batch = BatchFor(way, area);
    // Way holds a bare pointer for comparing; this shared one keeps the texture alive.
    if (!batch.Texture) batch.Texture = texture;
    const int item = static_cast<int>(items_.size());
    items_.push_back({area, firstPoint, count / 4});
    (batch.Last >= 0 ? items_[batch.Last].Next : batch.First) = item;
    batch.Last = item;
    // The first item sets the area, so the empty area of a new batch does not count.
    batch.Area = batch.Area.IsEmpty() ? area : Rectangle::Union(batch.Area, area);
}

// Returns the last batch of the same kind, if nothing after it touches the area; otherwise a new one.
Canvas::Batch& Canvas::BatchFor(const Way& way, const Rectangle& area) {
    const int count = static_cast<int>(batches_.size());
    // Joining an older batch draws the item earlier than its turn, so nothing in between may
    // overlap it. After batches A and B, an item of kind A that touches B needs a new batch; if it
    // does not touch B, it joins A. The kind is compared before the overlap, because within its
    // own batch the item still comes last.
    for (int i = count - 1; i >= std::max(firstOpen_, count - FurthestBatch); --i) {
        if (batches_[i].Way == way) return batches_[i];
        if (Touches(batches_[i], area)) break;
    }
    batches_.push_back({.Way = way, .Texture = nullptr, .Area = {}, .Object = nullptr, .ObjectToScreen = {}});
    return batches_.back();
}

bool Canvas::Touches(const Batch& batch, const Rectangle& area) const {
    if (!batch.Area.Intersects(area)) return false;
    // The area of a batch also spans the gaps between its items, so an overlap with it has to be
    // confirmed item by item.
    for (int i = batch.First; i >= 0; i = items_[i].Next)
        if (items_[i].Area.Intersects(area)) return true;
    return false;
}

void Canvas::Draw(const Picture& picture, const Rectangle& area, Mix mix) {
    if (!picture.Sheet || !picture.Sheet->Texture) return;
    const Sides& outside = picture.Outside;
    const Sides& corners = picture.Corners;
    const Vector2 drawn = picture.Size + outside.Sum();
    // What lies outside grows with the picture, unless its corners keep their size.
    const Vector2 times = picture.HasCorners() ? Vector2(1) : area.Size() / picture.Size;
    // Where the nine parts begin and end: in the node, and as shares of the picture. If there is too little
    // room for the corners, they shrink.
    struct Cut {
        float Place, Share;
    };
    // With start 0, length 100, corners of 20 and 30 and a whole of 64, the places are 0, 20, 70
    // and 100, and the shares 0, 0.3125, 0.53125 and 1. With length 25, fitting is 0.5: the
    // corners take 10 and 15, and nothing is left between them. The small lower limit avoids a
    // division by zero when there are no corners.
    const auto cut = [](float start, float length, float first, float last, float whole) {
        const float fitting = std::min(1.0f, length / std::max(first + last, 1e-3f));
        return std::array<Cut, 4>{{{start, 0},
                                   {start + first * fitting, first / whole},
                                   {start + length - last * fitting, 1 - last / whole},
                                   {start + length, 1}}};
    };
    // The outside is added around the area. If a picture 50 wide fills 100, times is 2, and 5
    // outside on the left start 10 before the area.
    const auto across = cut(area.X - outside.Left * times.X, area.Width + outside.Sum().X * times.X,
                            corners.Left, corners.Right, drawn.X);
    const auto down = cut(area.Y - outside.Top * times.Y, area.Height + outside.Sum().Y * times.Y,
                          corners.Top, corners.Bottom, drawn.Y);
    const Vector2 range = picture.LowerRight - picture.UpperLeft;
    const Colour mixed = Mixed({});
    if (picture.IsOpaque) DropWhatIsHiddenBy(area, mixed, mix);
    // Read after DropWhatIsHiddenBy, which may have emptied the points.
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Cut &left = across[column], &right = across[column + 1], &top = down[row],
                      &bottom = down[row + 1];
            // Corners of zero make the first two cuts equal, and the last two as well, so such a
            // picture yields just the middle part.
            if (right.Place <= left.Place || bottom.Place <= top.Place) continue;
            AddRectangle(states_.back().ToScreen,
                         {left.Place, top.Place, right.Place - left.Place, bottom.Place - top.Place},
                         picture.UpperLeft + range * Vector2(left.Share, top.Share),
                         picture.UpperLeft + range * Vector2(right.Share, bottom.Share), mixed);
        }
    AddItem(firstPoint, picture.Sheet->Texture, mix);
}

namespace {

// Returns the place in the texture for a share of the picture.
Vector2 InTexture(const Picture& picture, const Vector2& share) {
    const Vector2 range = (picture.LowerRight - picture.UpperLeft) / (picture.Size + picture.Outside.Sum());
    // The texture range includes the outside, which must be skipped. With a range from 0 to 1, a
    // size of 80 and 10 outside on both sides, share 0 leads to 0.1 and share 1 to 0.9.
    return picture.UpperLeft +
           range * (Vector2(picture.Outside.Left, picture.Outside.Top) + picture.Size * share);
}

// Returns a point on the edge of a square, clockwise from the middle of its upper side. The first corner
// comes at one eighth, the others a quarter apart.
Vector2 OnSquare(float share) {
    const float angle = share * 2 * std::numbers::pi_v<float>;
    const Vector2 way(std::sin(angle), -std::cos(angle));
    // Dividing by the longer component pushes a point of the circle out to the square. Share 0
    // gives (0.5, 0), and share 0.125 the upper right corner (1, 0).
    return Vector2(0.5f) + way * (0.5f / std::max(std::abs(way.X), std::abs(way.Y)));
}

}  // namespace

// First and Last are shares of the picture without its outside. The part is stretched evenly over
// the area, so corners do not keep their size here.
void Canvas::DrawPart(const Picture& picture, const Rectangle& area, const Part& part, Mix mix) {
    if (!picture.Sheet || !picture.Sheet->Texture) return;
    if (picture.IsOpaque) DropWhatIsHiddenBy(area, Mixed({}), mix);
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    AddRectangle(states_.back().ToScreen, area, InTexture(picture, part.First), InTexture(picture, part.Last),
                 Mixed({}));
    AddItem(firstPoint, picture.Sheet->Texture, mix);
}

// Draws a fan of triangles around the centre, clockwise from the top, up to the given share of a
// full turn.
void Canvas::DrawSector(const Picture& picture, const Rectangle& area, const Part& part, float share,
                        Mix mix) {
    if (!picture.Sheet || !picture.Sheet->Texture || share <= 0) return;
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    const auto corner = [&](const Vector2& place) {
        return Corner{area.Location() + area.Size() * place,
                      InTexture(picture, part.First + (part.Last - part.First) * place), Mixed({})};
    };
    const Corner centre = corner(Vector2(0.5f));
    Corner last = corner(OnSquare(0));
    // The steps end at the corners of the square, and the last one at the share itself. Share 0.5
    // gives triangles that end at 0.125, 0.375 and 0.5; a full turn takes five.
    for (float next = 0.125f; next - 0.25f < share; next += 0.25f) {
        const Corner following = corner(OnSquare(std::min(next, std::min(share, 1.0f))));
        // The doubled point leaves the second triangle empty, so that a single triangle also fits
        // the groups of four.
        AddFour(centre, last, following, following);
        last = following;
    }
    AddItem(firstPoint, picture.Sheet->Texture, mix);
}

// ---- One colour

Canvas::Solid Canvas::SolidOf(const Sheet* sheet) {
    // With the white spot of a sheet, a fill has the same texture as the sheet's pictures and can
    // join their batch. Without one it has no texture.
    if (!sheet || !sheet->HasWhite || !sheet->Texture) return {};
    const auto& texture = sheet->Texture;
    // Aims at the middle of the white spot, where U is near 0 and V near 1, away from neighbouring
    // pixels. A spot of 4 pixels in a texture of 100 × 200 would give (0.02, 0.99).
    return {texture,
            {WhitePixels * 0.5f / static_cast<float>(texture->Width()),
             1 - WhitePixels * 0.5f / static_cast<float>(texture->Height())}};
}

void Canvas::Fill(const Rectangle& area, const Colour& colour, const Sheet* sheet) {
    DropWhatIsHiddenBy(area, Mixed(colour), Mix::Over);
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    const auto [texture, white] = SolidOf(sheet);
    AddRectangle(states_.back().ToScreen, area, white, white, Mixed(colour));
    AddItem(firstPoint, texture, Mix::Over);
}

// Takes places in the current node, in order around the shape, because End joins the first corner
// to the third.
void Canvas::AddFour(const Corner& a, const Corner& b, const Corner& c, const Corner& d) {
    for (const Corner* const corner : {&a, &b, &c, &d})
        overlay_.Points.push_back({states_.back().ToScreen(corner->Place), corner->Texture, corner->Colour});
}

// Returns how long one pixel of the screen is in the current node: 0.5 at scale 2. The lower limit
// keeps the result at 1000 or less for nodes squeezed to nothing.
float Canvas::Pixel() const {
    const Affine& toScreen = states_.back().ToScreen;
    const float area = std::abs(toScreen.Right.X * toScreen.Down.Y - toScreen.Right.Y * toScreen.Down.X);
    return 1 / std::sqrt(std::max(area, 1e-6f));
}

// Moves the corners outwards by the distance, or inwards if it is negative. The result points into
// ring_, so callers must clear it and reserve room for all their rings beforehand; if it grew,
// earlier results would be left dangling.
std::span<const Vector2> Canvas::Around(std::span<const Vector2> corners, float distance) {
    const std::size_t count = corners.size(), start = ring_.size();
    const auto outwards = [&](std::size_t from) {
        const Vector2 side = corners[(from + 1) % count] - corners[from % count];
        const float length = side.Length();
        // This leads outwards only if the corners run clockwise on the screen: an upper side
        // towards the right, (1, 0), gives (0, -1), which is up. Sides of almost no length have no
        // direction and add nothing.
        return length > 1e-3f ? Vector2(side.Y, -side.X) / length : Vector2();
    };
    for (std::size_t i = 0; i < count; ++i) {
        // Half the squared length of the sum is the divisor that keeps the ring at the full
        // distance from both sides. At a right angle the sum is (1, -1) and the divisor 1; on a
        // straight edge the sum is (0, -2) and the divisor 2.
        const Vector2 both = outwards(i + count - 1) + outwards(i);
        // This limits how far the ring reaches out at sharp corners.
        ring_.push_back(corners[i] + both * (distance / std::max(both.LengthSquared() / 2, 0.5f)));
    }
    return std::span(ring_).subspan(start);
}

// Fills the space between two closed rings, whose points belong together by index, so both need
// the same number. Unequal colours blend from one ring to the other.
void Canvas::AddBand(std::span<const Vector2> inner, std::span<const Vector2> outer,
                     const Colour& innerColour, const Colour& outerColour, const Vector2& white) {
    for (std::size_t i = 0; i < inner.size(); ++i) {
        const std::size_t next = (i + 1) % inner.size();
        AddFour({inner[i], white, innerColour}, {outer[i], white, outerColour},
                {outer[next], white, outerColour}, {inner[next], white, innerColour});
    }
}

// The polygon is a fan around the centre, so each corner must be reachable from there in a
// straight line without leaving the shape.
void Canvas::FillPolygon(const Vector2& centre, std::span<const Vector2> corners, const Colour& colour,
                         const Sheet* sheet) {
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    const auto [texture, white] = SolidOf(sheet);
    // The clear colour keeps its red, green and blue, so that the edge fades without changing its
    // hue.
    const Colour mixed = Mixed(colour), clear{mixed.R, mixed.G, mixed.B, 0};
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Corner next{corners[(i + 1) % corners.size()], white, mixed};
        AddFour({centre, white, mixed}, {corners[i], white, mixed}, next, next);
    }
    ring_.clear();
    ring_.reserve(corners.size());
    // One pixel of fading around the shape smooths its edge. The ring has as many points as the
    // polygon, which is what was reserved.
    AddBand(corners, Around(corners, Pixel()), mixed, clear, white);
    AddItem(firstPoint, texture, Mix::Over);
}

// Draws a closed line: the last corner is joined to the first.
void Canvas::DrawLine(std::span<const Vector2> corners, float width, const Colour& colour,
                      const Sheet* sheet) {
    const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
    const auto [texture, white] = SolidOf(sheet);
    const Colour mixed = Mixed(colour), clear{mixed.R, mixed.G, mixed.B, 0};
    ring_.clear();
    // Room for the four calls of Around below, whose results are in use side by side.
    ring_.reserve(corners.size() * 4);
    const float half = width / 2, pixel = Pixel();
    const auto inside = Around(corners, -half), outside = Around(corners, half);
    // At scale 1, a width of 4 is solid from -2 to 2 around the corners and fades out at -3 and 3.
    AddBand(Around(corners, -half - pixel), inside, clear, mixed, white);
    AddBand(inside, outside, mixed, mixed, white);
    AddBand(outside, Around(corners, half + pixel), mixed, clear, white);
    AddItem(firstPoint, texture, Mix::Over);
}

// ---- What is drawn by itself

Canvas::Batch& Canvas::AddAlone(Batch batch) {
    // What is drawn by itself has no known area here, so it keeps the clip even if it may lie
    // inside.
    if (!clips_.empty()) {
        batch.Way.IsClipped = true;
        batch.Way.Clip = clips_.back();
    }
    batches_.push_back(std::move(batch));
    // Closes this batch and those before it, so that later items stay above it.
    firstOpen_ = static_cast<int>(batches_.size());
    return batches_.back();
}

void Canvas::Show(const Engine::Handle<Engine::GameObject>& object, const Vector2& origin) {
    Affine place = states_.back().ToScreen;
    // The origin is given in the node, so it passes through the whole map before it replaces the
    // map's own origin.
    place.Origin = place(origin);
    // Only the handle is kept. End reads where the object stands, so changes made until then still
    // count, and an object that is gone by then is skipped.
    AddAlone({.Way = {}, .Texture = nullptr, .Area = {}, .Object = object, .ObjectToScreen = place});
}

void Canvas::TakeFromWorld(Engine::GameObject& object) {
    object.Visit(Engine::Search::Everything,
                 [](Engine::GameObject& one) { one.SetLayer(Engine::Layers::Interface); });
}

void Canvas::FollowObjects() {
    for (std::size_t i = 0; i < batches_.size(); ++i) {
        const auto& object = batches_[i].Object;
        if (!object) continue;
        // Repeated in each End, so that parts which joined the object since the last frame change
        // their layer too.
        TakeFromWorld(*object);
        const Affine& place = batches_[i].ObjectToScreen;
        const Engine::Transform& transform = object->Transform();
        // Taking away the parent's place leaves the object's own position, turn and size, wherever
        // its parent stands in the world.
        const Engine::Matrix own = transform.Parent()
                                       ? transform.ToWorld() * transform.Parent()->Transform().ToLocal()
                                       : transform.ToWorld();
        // Depth has no direction on the screen, so it grows by the mean of the other two: 2 across
        // and 8 down give 4.
        const float depth = std::sqrt(std::abs(place.Right.X * place.Down.Y - place.Right.Y * place.Down.X));
        // The rows say where X, Y, Z and the origin lead, after the object's own place is applied.
        // Down is negated, because Y leads up in the object and down on the screen.
        overlay_.Layers[i].Place = own * Engine::Matrix{{place.Right.X, place.Right.Y, 0, 0},
                                                        {-place.Down.X, -place.Down.Y, 0, 0},
                                                        {0, 0, depth, 0},
                                                        {place.Origin.X, place.Origin.Y, 0, 1}};
    }
}

// Each call needs a LeaveBlur, in reverse order. The width is given in the node and becomes pixels
// of the screen: 10 at scale 2 gives 20.
void Canvas::EnterBlur(float width) {
    AddAlone({.Way = {},
              .Texture = nullptr,
              .Area = {},
              .Object = nullptr,
              .ObjectToScreen = {},
              .Blur = width / Pixel()});
    // AddAlone has just set firstOpen_ to the index after the blur's own batch, which is where the
    // blurred contents begin.
    blurs_.push_back(firstOpen_);
}

void Canvas::LeaveBlur() {
    const int first = blurs_.back();
    blurs_.pop_back();
    // Nothing drawn from now on may join a batch inside the blur, or it would be blurred as well.
    firstOpen_ = static_cast<int>(batches_.size());
    // Tells the blur how many of the layers after it belong to it. If its own batch is 3 and the
    // contents are 4, 5 and 6, first is 4, firstOpen_ is 7 and the count is 3. The batches of
    // inner blurs are included.
    batches_[first - 1].Blurred = static_cast<std::uint32_t>(firstOpen_ - first);
}

// ---- Letters

Engine::GlyphSheet& Canvas::GlyphsOf(const Fonts::Font& font) {
    // Fonts are told apart by address, so equal fonts in two objects get two sheets.
    for (const auto& glyphs : glyphs_)
        if (&glyphs->Font() == &font) return *glyphs;
    glyphs_.push_back(std::make_unique<Engine::GlyphSheet>(font));
    // Begin has already run for this frame, so a new sheet has to catch up.
    glyphs_.back()->Atlas().BeginFrame();
    return *glyphs_.back();
}

// Writes the letters and pictures whose index in the text is below `letters`, so a text can appear
// bit by bit. Each font has its own texture and therefore becomes an item of its own.
void Canvas::Write(const Paragraph& paragraph, const Vector2& place, std::uint32_t letters) {
    for (const Fonts::Font* const font : paragraph.UsedFonts()) {
        Engine::GlyphSheet& glyphs = GlyphsOf(*font);
        const auto firstPoint = static_cast<std::uint32_t>(overlay_.Points.size());
        // Outlines and shadows are drawn first, since they also lie below the neighbours of their letter.
        for (int coat = static_cast<int>(paragraph.CoatCount()) - 1; coat >= -1; --coat)
            WriteLetters(paragraph, place, letters, glyphs, coat);
        AddItem(firstPoint, glyphs.Texture(), Overlay::Mix::Over);
    }
    for (const Paragraph::PlacedPicture& picture : paragraph.Pictures()) {
        // Stopping here relies on the pictures being sorted by index, as the loop in WriteLetters
        // does for the letters.
        if (picture.Index >= letters) break;
        const Rectangle& area = picture.Area;
        Draw(*picture.Picture, {area.X + place.X, area.Y + place.Y, area.Width, area.Height});
    }
}

namespace {

// Colours the four points of a letter by their places in the text.
void ColourCorners(std::span<Overlay::Point, 4> points, const Paragraph& paragraph,
                   const Paragraph::PlacedLetter& letter, const Rectangle& area, const auto& mixed) {
    // How far letters reach above and below their base line, as shares of the letter size.
    constexpr float Above = 0.85f, Below = 0.1f;
    const TextStyle& style = paragraph.StyleOf(letter);
    const float size = style.Size * paragraph.Shrink();
    const auto at = [&](float x, float y) {
        // Counts from the base line, in letter sizes, so colours run down each line anew, while
        // across they span the whole paragraph. At size 100, a point 85 above the base line gets
        // 0, and one on it 0.85 / 0.95, about 0.89.
        const float down = (y - letter.Place.Y) / size;
        return mixed(style.Colours.At(
            {(x - paragraph.Left()) / paragraph.Size().X, (down + Above) / (Above + Below)}));
    };
    points[0].Colour = at(area.Left(), area.Top());
    points[1].Colour = at(area.Right(), area.Top());
    points[2].Colour = at(area.Right(), area.Bottom());
    points[3].Colour = at(area.Left(), area.Bottom());
}

}  // namespace

// Writes one coat of the letters in the font of `glyphs`; coat -1 is the letters themselves. Adds
// points only, so Write can join all coats of a font into one item.
void Canvas::WriteLetters(const Paragraph& paragraph, const Vector2& place, std::uint32_t letters,
                          Engine::GlyphSheet& glyphs, int coat) {
    const Affine& toScreen = states_.back().ToScreen;
    // Letters that neither turn nor grow stand on whole pixels. The others are drawn once in a similar size,
    // and stretched.
    float scale = toScreen.EvenScale();
    const float resting = states_.front().ToScreen.EvenScale();
    // Letters rest if they have the scale of the bottom state. If that one is uneven or turned,
    // any even scale will do.
    const bool rests = scale > 0 && (scale == resting || resting == 0);
    if (!rests) {
        const float size =
            std::sqrt(std::abs(toScreen.Right.X * toScreen.Down.Y - toScreen.Right.Y * toScreen.Down.X));
        // The drawn size goes up in steps of two, so a growing text needs few drawings and is
        // shrunk rather than blown up. If resting is 1, a size of 1.3 is drawn at 2, as is
        // everything above 1 up to 2. The steps end at a quarter of the resting scale.
        scale = resting * std::exp2(std::ceil(std::log2(std::max(size / resting, 0.25f))));
    }
    // Takes the drawing scale out again before the node's own map applies.
    const Affine stretched = toScreen * Affine{{1 / scale, 0}, {0, 1 / scale}, {}};
    const Affine onPixels;
    // For resting letters this is a place on the screen, for others one in the node, enlarged by
    // the drawing scale. The points below must go through the matching map.
    const Vector2 origin = rests ? toScreen(place) : place * scale;
    for (const Paragraph::PlacedLetter& letter : paragraph.Letters()) {
        if (letter.Index >= letters) break;
        const TextStyle& style = paragraph.StyleOf(letter);
        if (&paragraph.FontOf(letter) != &glyphs.Font()) continue;
        if (coat >= static_cast<int>(style.Coats.size())) continue;
        const float size = paragraph.Shrink() * scale;
        const TextStyle::Coat worn = coat < 0 ? TextStyle::Coat() : style.Coats[coat];
        // Drop and Width shrink with the paragraph, so coats keep their proportion to the letters.
        const Vector2 pen = origin + letter.Place * scale + Vector2(0, worn.Drop * size);
        const Fonts::PlacedGlyph glyph =
            glyphs.Atlas().Place(letter.Glyph, style.Size * size, worn.Width * size, pen.X, pen.Y);
        const auto& area = glyph.Area;
        // A glyph without an area has nothing to copy from the sheet. It is left out, and the flag
        // stays set until the next Begin.
        if (area.Width == 0) {
            lacksLetters_ = true;
            continue;
        }
        const Rectangle on(static_cast<float>(glyph.X), static_cast<float>(glyph.Y), area.width(),
                           area.height());
        AddRectangle(rests ? onPixels : stretched, on, Engine::GlyphSheet::Place(area.x(), area.y()),
                     Engine::GlyphSheet::Place(area.x() + area.width(), area.y() + area.height()),
                     Mixed(coat < 0 ? style.Colours.UpperLeft : worn.Colour));
        // Coats have a single colour. A letter with several gets them afterwards, over the four
        // points that were just added.
        if (coat >= 0 || style.Colours.IsOneColour()) continue;
        // Undoes the origin and the scale, which leads back to the paragraph's own coordinates in
        // both cases.
        const Vector2 inText = (on.Location() - origin) / scale;
        ColourCorners(std::span(overlay_.Points).last<4>(), paragraph, letter,
                      {inText.X, inText.Y, on.Width / scale, on.Height / scale},
                      [this](const Colour& colour) { return Mixed(colour); });
    }
}

}  // namespace Kui

/*
 * Hands functions of Point2D and TRectangle2D to Bits. The lambdas turn member functions into
 * plain ones whose object is the first argument, so it is filled with random floats and hashed
 * like the rest.
 */
#include "framework/gui/gemo/MathVector.h"
#include "framework/gui/gemo/Rectangle2D.h"
#include "tools/bits/Bits.h"

namespace Varnis {

using namespace GUI::Gemo;

// MathVector is left out: it calls VectorHelper, which has its own lines.
void GemoBits(Bits& bits) {
    bits.Add("Point2D.Distance", [](Point2D a, Point2D b) { return Point2D::Distance(a, b); });
    // The point is drawn as a whole and then split into its coordinates.
    bits.Add("TRectangle2D.contains", [](TRectangle2D a, Point2D b) { return a.contains(b.x, b.y); });
    bits.Add("TRectangle2D.contains/rectangle", [](TRectangle2D a, TRectangle2D b) { return a.contains(b); });
    bits.Add("TRectangle2D.floatersects", [](TRectangle2D a, TRectangle2D b) { return a.floatersects(b); });
    bits.Add("TRectangle2D.floatersection",
             [](TRectangle2D a, TRectangle2D b) { return a.floatersection(b); });
    bits.Add("TRectangle2D.createUnion", [](TRectangle2D a, TRectangle2D b) { return a.createUnion(b); });
}

}  // namespace Varnis

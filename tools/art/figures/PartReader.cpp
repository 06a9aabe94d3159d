/*
 * Turns text blocks into parts that figures can wear: shapes made of painted skins, whose solids
 * are tied to bones. Add stores the blocks and their names, and Read must come after the last Add,
 * because a block may use one from a later file. Read hands a block to AddSkins, which calls
 * itself for the blocks that are used, and goes on to AddSkin for paint and AddSolid for solids.
 * Mistakes go to Refuse with their place, and the code behind such calls relies on Refuse not
 * returning.
 */
#include "tools/art/figures/PartReader.h"

#include <algorithm>

#include "tools/art/figures/Rims.h"
#include "tools/art/solids/SolidText.h"

namespace Art {

namespace {

using Varnis::TextNode;

// A third of the thinnest solid, within what looks smooth and what can be afforded.
float CellFor(const Skin& skin) {
    // Cuts are passed over. A thinnest solid of 0.06 gives cells of 0.06 / 3.2 = 0.01875, while
    // one of 0.3 would give about 0.094 and is held at 0.045.
    float thinnest = 1;
    for (const Solid& solid : skin.Solids)
        if (!solid.IsCut) thinnest = std::min(thinnest, solid.Thickness());
    return std::clamp(thinnest / 3.2f, 0.007f, 0.045f);
}

const TextNode* FindPart(const TextNode& node, std::string_view name) {
    const auto found = std::ranges::find(node.Parts, name, &TextNode::Name);
    return found != node.Parts.end() ? &*found : nullptr;
}

}  // namespace

void PartReader::Add(const std::filesystem::path& file) {
    for (TextNode& node : ReadSource(file)) {
        // The size before push_back is the index that the new block will have. The name is copied
        // here, before the node is moved away below.
        if (!names_.emplace(node.Name, blocks_.size()).second)
            Refuse({file.string(), node.Line}, "there is already a part \"" + node.Name + "\"");
        blocks_.push_back({file.string(), std::move(node)});
    }
}

std::vector<Wardrobe::Part> PartReader::Read() const {
    std::vector<Wardrobe::Part> parts;
    for (const Block& block : blocks_) {
        const TextNode* const slot = FindPart(block.Node, "slot");
        // A block without a slot is no part by itself. Its skins are read when another block uses
        // it.
        if (!slot) continue;
        if (std::ranges::find(Wardrobe::Slots, slot->Value) == Wardrobe::Slots.end())
            Refuse({block.File, slot->Line}, "there is no slot \"" + slot->Value + "\"");
        Wardrobe::Part part;
        part.Name = block.Node.Name;
        part.Slot = slot->Value;
        if (const TextNode* const line = FindPart(block.Node, "face")) {
            Words words(line->Value, {block.File, line->Line});
            const Vector3 face = words.NextVector("how far eyes and mouth are open and the brows are up");
            // The source gives the size of the eyes as a factor, but the part keeps what is added
            // to 1: a size of 1.2 is stored as 0.2.
            part.Face = {face.X, face.Y, face.Z, words.NextNumber("the size of the eyes") - 1};
            words.End();
        }
        Colours colours;
        AddSkins(block, colours, 0, part.Shape);
        const bool isOnHead = part.Slot == "Hair" || part.Slot == "Skeleton";
        // Hair and whole outfits get the head below them as a separate shape, with fixed colours
        // for skin and eyes. Without a block "HeadShape", Below stays as it was.
        if (const auto head = names_.find("HeadShape"); isOnHead && head != names_.end()) {
            Colours any{{"skin", "Skin"}, {"eyes", "Ink"}};
            AddSkins(blocks_[head->second], any, 0, part.Below);
        }
        // This needs the finished shape, since a rim may be covered by any of its skins.
        if (const auto mistake = Rims(skeleton_).FindMistake(part.Shape, part.Slot))
            Refuse({block.File, block.Node.Line}, *mistake);
        parts.push_back(std::move(part));
    }
    return parts;
}

// `colours` come from the block that uses this one, and replace the block's own.
void PartReader::AddSkins(const Block& block, Colours& colours, int depth, Shape& shape) const {
    const auto at = [&](const TextNode& node) { return Place{block.File, node.Line}; };
    // Blocks that use each other in a circle would never end. The part itself has depth 0, so ten
    // uses in a row pass and the eleventh is refused.
    if (depth > 10) Refuse(at(block.Node), "\"" + block.Node.Name + "\" uses itself");
    // The copy starts with the colours of the user, and emplace leaves names alone that are there
    // already. If the user says top is Red and this block says top is Blue and trim is White, then
    // top stays Red and trim becomes White. The copy is also what the blocks used below receive,
    // so outer colours win at every depth.
    Colours own = colours;
    if (const TextNode* const line = FindPart(block.Node, "colours")) {
        Words words(line->Value, at(*line));
        while (!words.IsAtEnd()) {
            const std::string_view name = words.Next("a name");
            own.emplace(name, words.Next("the colour of " + std::string(name)));
        }
    }
    // The line "colours" has been read above, so it may stand anywhere in the block. Skins are
    // added in the order of the lines, those of used blocks included.
    for (const TextNode& node : block.Node.Parts) {
        if (node.Name == "use") {
            const auto found = names_.find(node.Value);
            if (found == names_.end()) Refuse(at(node), "there is no part \"" + node.Value + "\"");
            AddSkins(blocks_[found->second], own, depth + 1, shape);
        } else if (node.Name == "paint") {
            AddSkin(node, block.File, own, shape);
        } else if (node.Name != "slot" && node.Name != "colours" && node.Name != "face") {
            Refuse(at(node), "a part has no \"" + node.Name + "\"");
        }
    }
}

void PartReader::AddSkin(const TextNode& node, const std::string& file, const Colours& colours,
                         Shape& shape) const {
    Words words(node.Value, {file, node.Line});
    Paint paint{ColourOf(words.Next("a colour"), colours, words.Where())};
    // With one colour both are equal, and the look keeps its default.
    paint.Second = paint.First;
    if (!words.IsAtEnd()) {
        paint.Second = ColourOf(words.Next("a colour"), colours, words.Where());
        const std::string_view look = words.Next("the pattern of two colours");
        const auto found = std::ranges::find(Engine::LookNames, look);
        if (found == Engine::LookNames.end())
            Refuse(words.Where(), "there is no pattern \"" + std::string(look) + "\"");
        // The index of the name becomes the value of the enum, so LookNames must keep the order of
        // Engine::Look.
        paint.Look = static_cast<Engine::Look>(found - Engine::LookNames.begin());
    }
    words.End();
    // The lines below work on the last skin of the shape, so this has to come before any solid or
    // weld is read.
    shape.In(paint);
    for (const TextNode& line : node.Parts) {
        if (line.Name != "weld") {
            AddSolid(line, file, shape);
            continue;
        }
        Words weld(line.Value, {file, line.Line});
        shape.Skins.back().Weld = weld.NextNumber("the width of seams");
        weld.End();
        // Written with a negation so that a value that is not a number is refused too.
        if (!(shape.Skins.back().Weld > 0)) Refuse(weld.Where(), "seams are wider than 0");
    }
    Skin& skin = shape.Skins.back();
    // The first solid has to add something, since a cut needs a solid to take from.
    if (skin.Solids.empty() || skin.Solids[0].IsCut) Refuse(words.Where(), "there is nothing to paint");
    // The cell depends on the thinnest solid, so it is set after the last one is read.
    skin.Cell = CellFor(skin);
}

// Reads a line such as "both cut ball: head  0 1.2 0  0.3 0.3 0.3".
void PartReader::AddSolid(const TextNode& node, const std::string& file, Shape& shape) const {
    Words words(node.Value, {file, node.Line});
    std::vector<std::string_view> kinds = WordsOf(node.Name);
    // Takes a word out of the list and tells whether it was there. From "both cut ball" only
    // "ball" is left as the kind, and the order of the words does not matter. If no word or
    // several are left, the kind is empty.
    const auto take = [&](std::string_view word) { return std::erase(kinds, word) > 0; };
    const bool isOnBothSides = take("both"), isCut = take("cut");
    const std::string_view kind = kinds.size() == 1 ? kinds[0] : std::string_view();

    const std::string_view bone = words.Next("the bone");
    const std::uint8_t boneIndex = BoneOf(bone, words.Where());
    ReadSolid(kind, words, shape);

    std::vector<Solid>& solids = shape.Skins.back().Solids;
    // ReadSolid has put the new solid at the end, and these lines complete it. They come before
    // the mirroring, because the mirrored solid gets nothing but its bone anew.
    solids.back().IsCut = isCut;
    solids.back().Bone = boneIndex;
    if (!isOnBothSides) return;
    Solid other = solids.back().Mirrored();
    // For a bone whose name ends in neither L nor R, OtherSide returns the same name, so both
    // solids follow one bone.
    other.Bone = BoneOf(OtherSide(bone), words.Where());
    solids.push_back(other);
}

Engine::Colour PartReader::ColourOf(std::string_view name, const Colours& colours, const Place& place) const {
    const auto own = colours.find(name);
    // The block's name for a colour is replaced once, and the result is looked up in the palette
    // without a second replacement. A name that the block does not define is taken as a name of
    // the palette.
    const std::string_view known = own != colours.end() ? std::string_view(own->second) : name;
    const Engine::Colour* const colour = palette_.Find(known);
    if (!colour) Refuse(place, "there is no colour \"" + std::string(known) + "\"");
    return *colour;
}

std::uint8_t PartReader::BoneOf(std::string_view name, const Place& place) const {
    const std::optional<std::uint8_t> bone = skeleton_.Find(name);
    if (!bone) Refuse(place, "there is no bone \"" + std::string(name) + "\"");
    return *bone;
}

}  // namespace Art

/*
 * Builds a map from the lines of a course in two passes. ReadCourse first makes a SetPiece for
 * each line, which computes the piece's numbers with Calculator and moves one shared Stand on, so
 * that the next piece begins where this one ends. Once all pieces and the names of their entities
 * are known, AddTo fills in the texts of each piece, reads them through a FieldReader and carries
 * the result from the piece's own coordinates to its stand. The pieces append to the same map,
 * settings and names in the order of the lines.
 */
#include "simulation/model/text/CourseText.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "framework/core/util/TextUtils.h"
#include "simulation/model/BattleAssets.schema.io.h"
#include "simulation/model/Lockstep.schema.io.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/model/prototypes/Stand.h"
#include "simulation/model/text/EntityText.h"
#include "simulation/model/text/ValueText.h"

namespace Simulation {

using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Varnis::FormatException;
using Varnis::TextNode;
using Varnis::CUtils::Trim;

namespace {

// The message in ReadCourse spells this number out, so both have to change together.
constexpr std::size_t MostLines = 200;  // in a course
constexpr Fixed Farthest = 10000;       // no number in a course may be greater
// Entries compares only how a name begins, so "In", "InLeft" and even "Inner" count as waypoints
// into a piece.
constexpr std::string_view EntryName = "In";

using Numbers = std::map<std::string, Fixed, std::less<>>;

// Computes what stands between braces: numbers, names of numbers, + - * / and parentheses.
class Calculator {
public:
    // Text and numbers are only referred to and have to outlive the calculator. The empty
    // temporary that SetPiece passes lasts just long enough, because Compute runs in the same
    // expression.
    Calculator(std::string_view text, const Numbers& numbers) : text_(text), numbers_(numbers) {}

    Fixed Compute() {
        const Fixed result = Sum();
        if (!Trim(text_).empty()) Fail();
        return result;
    }

private:
    [[noreturn]] void Fail() const {
        throw FormatException("\"" + std::string(Trim(text_)) + "\" is no part of a sum");
    }

    bool Take(char sign) {
        text_ = Trim(text_);
        if (!text_.starts_with(sign)) return false;
        text_.remove_prefix(1);
        return true;
    }

    static Fixed Limited(Fixed value) {
        if (value > Farthest || value < -Farthest) throw FormatException("this number is too large");
        return value;
    }

    // Each level takes its own operators and calls the next one for the operands, so * and / bind
    // before + and -. Equal ranks go from left to right: "10 - 2 * 3 - 1" becomes 10 - 6 - 1 = 3.
    Fixed Sum() {
        Fixed sum = Product();
        while (true) {
            if (Take('+'))
                sum = Limited(sum + Product());
            else if (Take('-'))
                sum = Limited(sum - Product());
            else
                return sum;
        }
    }

    Fixed Product() {
        Fixed product = Factor();
        while (true) {
            if (Take('*')) {
                product = Limited(product * Factor());
            } else if (Take('/')) {
                const Fixed divisor = Factor();
                if (divisor == 0) throw FormatException("nothing can be divided by 0");
                product = Limited(product / divisor);
            } else {
                return product;
            }
        }
    }

    Fixed Factor() {
        bool isNegative = false;
        while (Take('-')) isNegative = !isNegative;
        const Fixed value = Take('(') ? Inside() : Word();
        return isNegative ? -value : value;
    }

    // Computes what stands between parentheses.
    Fixed Inside() {
        // Parentheses lead back into Sum, so this bounds the recursion: eight open ones pass, the
        // ninth fails.
        if (++depth_ > 8) throw FormatException("there are too many parentheses");
        const Fixed value = Sum();
        if (!Take(')')) Fail();
        --depth_;
        return value;
    }

    Fixed Word() {
        text_ = Trim(text_);
        // A name ends at a space or an operator, so one with a hyphen is never found: "gap-width"
        // means gap minus width.
        const std::string_view word = text_.substr(0, text_.find_first_of(" +-*/()"));
        Fixed value;
        if (const auto known = numbers_.find(word); known != numbers_.end())
            value = known->second;
        else if (!ReadFixed(word, value))
            throw FormatException("there is no number \"" + std::string(word) + "\"");
        text_.remove_prefix(word.size());
        return Limited(value);
    }

    std::string_view text_;
    const Numbers& numbers_;
    int depth_ = 0;
};

// Keeps Quarters from 0 to 3, for negative turns as well: from 0, -90 degrees lead to -1 and then
// to 3; from 3, 180 degrees lead to 5 and then to 1.
void AddTurn(Stand& stand, Fixed degrees) {
    const Fixed quarters = degrees / 90;
    if (quarters % 1 != 0) throw FormatException("a piece turns by quarters: 90, 180 or -90");
    stand.Quarters = ((stand.Quarters + quarters.ToInt()) % 4 + 4) % 4;
}

// Whether the rotation of an entity stays as it is when its piece turns, as [keepsRotation] in the schema
// says.
bool KeepsRotation(const FlatEntityPrototypeContainer& entity) {
    bool keeps = false;
    FieldsOf<ComponentPrototypes>::Visit(entity, [&](std::string_view, const auto& parts) {
        // Only the presence of a member KeepsRotation counts, not its value. parts[0] is never
        // evaluated here, so an empty list does no harm.
        if constexpr (requires { parts[0].KeepsRotation; }) keeps |= !parts.empty();
    });
    return keeps;
}

const TextNode* Find(const std::vector<TextNode>& nodes, std::string_view name) {
    const auto found = std::ranges::find(nodes, name, &TextNode::Name);
    return found == nodes.end() ? nullptr : &*found;
}

// A piece in a course.
class SetPiece {
public:
    // The piece begins at `stand`, where the piece before it has ended. `stand` then becomes the end of this
    // one.
    SetPiece(const TextNode& line, int number, const Pieces& pieces, const TextNames& names, Stand& stand)
        : name_(line.Name) {
        const std::vector<std::string_view> words = SplitList(line.Value);
        const auto piece = words.empty() ? pieces.end() : pieces.find(words[0]);
        if (piece == pieces.end()) throw FormatException("there is no piece \"" + line.Value + "\"");
        piece_ = &piece->second;
        // These four exist for every piece and are 0 unless its line sets them. A piece that
        // defines one of them itself, or one of its own numbers twice, fails at emplace.
        numbers_ = {{"ahead", 0}, {"right", 0}, {"up", 0}, {"turn", 0}};
        // A number can use those above it, since each is computed with what numbers_ holds so far.
        // None is computed again when the line changes another: with width = 2 and half = width /
        // 2, "width 6" in the line leaves half at 1.
        if (const TextNode* const own = Find(piece_->Nodes, "Numbers"))
            for (const TextNode& node : own->Parts)
                if (!numbers_.emplace(node.Name, Compute(node, node.Value)).second)
                    throw FormatException("its number \"" + node.Name + "\" would move the piece");
        // Each word after the first is a name, a space and a sum of plain numbers. The last entry
        // for a name wins.
        for (std::size_t i = 1; i < words.size(); ++i) {
            const std::string_view word = Trim(words[i]), name = word.substr(0, word.find(' '));
            const auto known = numbers_.find(name);
            if (known == numbers_.end())
                throw FormatException("this piece has no number \"" + std::string(name) + "\"");
            known->second = Calculator(word.substr(name.size()), {}).Compute();
        }
        // The shift comes before the turn, so "ahead 4" with "turn 90" still goes 4 on in the
        // direction in which the course arrived.
        stand.Position = stand.Place({numbers_["right"], numbers_["up"], numbers_["ahead"]});
        AddTurn(stand, numbers_["turn"]);
        stand_ = stand;
        // Set last, so that neither the piece nor its line can change it.
        numbers_["number"] = number;
        // Without an End, the next piece starts out from where this one begins. An End moves the
        // course on but does not turn it.
        if (const TextNode* const end = Find(piece_->Nodes, "End")) {
            FixedVector3 way;
            const std::string text = Fill(*end).Value;
            In(*end, [&] { ReadValue(text, names, way); });
            stand.Position = stand.Place(way);
        }
    }

    std::vector<std::string> Entities() const {
        std::vector<std::string> names;
        if (const TextNode* const entities = Find(piece_->Nodes, "Entities"))
            for (const TextNode& node : entities->Parts) names.push_back(name_ + "." + node.Name);
        return names;
    }

    // The waypoints that lead into this piece, apart from `except`.
    std::vector<std::string> Entries(std::string_view except = {}) const {
        std::vector<std::string> names = Entities();
        std::erase_if(names, [&](const std::string& name) {
            const std::string_view own = std::string_view(name).substr(name_.size() + 1);
            return !own.starts_with(EntryName) || own == except;
        });
        return names;
    }

    // Whether this piece begins closer to the other one than that one's number "near".
    bool IsNear(const SetPiece& other) const {
        // The distance is measured between the beginnings of both pieces and leaves out height.
        // Because the other one's number decides, nearness can hold in one direction alone.
        const auto near = other.numbers_.find("near");
        return &other != this && near != other.numbers_.end() &&
               (stand_.Position - other.stand_.Position).Horizontal().Length() < near->second;
    }

    // `next` are the waypoints that lead into the piece behind this one, and `near` those into all pieces
    // around it.
    void AddTo(Map& map, MapSetting& setting, const TextNames& names, std::vector<std::string> next,
               std::vector<std::string> near) {
        // Fill looks these up, so they have to be set before the first node is filled.
        next_ = std::move(next);
        near_ = std::move(near);
        // Map and settings already hold what earlier pieces have added and placed. These counts
        // mark where the entries of this piece begin, so that the loops below do not move the
        // others again. That relies on FieldReader appending to lists.
        const std::size_t statics = map.StaticColliders.size(), checkPoints = setting.checkPoints.size(),
                          starts = setting.startGrounps.size(), ends = setting.endGrounps.size();
        FieldReader reader(piece_->File, names);
        for (const TextNode& node : piece_->Nodes) {
            if (node.Name == "Numbers" || node.Name == "End") continue;
            const TextNode filled = Fill(node);
            reader.Within(node, name_, [&] {
                if (node.Name == "StaticColliders")
                    reader.ReadFields<Lockstep::MapAsset>({filled}, map);
                else if (node.Name == "MapSetting")
                    reader.ReadFields(filled.Parts, setting);
                else if (node.Name == "Entities")
                    ReadEntities(reader, filled.Parts, map);
                else
                    throw FormatException("a piece has no \"" + node.Name + "\"");
            });
        }
        for (std::size_t i = statics; i < map.StaticColliders.size(); ++i) Place(map.StaticColliders[i]);
        for (std::size_t i = checkPoints; i < setting.checkPoints.size(); ++i) Place(setting.checkPoints[i]);
        for (std::size_t i = starts; i < setting.startGrounps.size(); ++i)
            for (MapPoint& point : setting.startGrounps[i].startPoints) Place(point);
        for (std::size_t i = ends; i < setting.endGrounps.size(); ++i) {
            setting.endGrounps[i].finishPoint = stand_.Place(setting.endGrounps[i].finishPoint);
            for (MapPoint& point : setting.endGrounps[i].cheerPoints) Place(point);
        }
    }

private:
    // Adds file and line to the errors that `read` raises.
    template <class TRead>
    void In(const TextNode& node, const TRead& read) const {
        // For errors from the constructor, the reader in ReadCourse puts the place in the course
        // in front, so the message shows both files.
        try {
            read();
        } catch (const FormatException& error) {
            throw FormatException(piece_->File + ":" + std::to_string(node.Line) + ": " + name_ + ": " +
                                  error.Message());
        }
    }

    Fixed Compute(const TextNode& node, std::string_view text) const {
        Fixed result;
        In(node, [&] { result = Calculator(text, numbers_).Compute(); });
        return result;
    }

    // The text that replaces "{word}".
    std::string ValueOf(const TextNode& node, std::string_view word) const {
        // The order decides when names clash: the piece, its entities, then a sum. In a line
        // called Mill, "{piece}" gives "Mill", "{Sails}" gives "Mill.Sails" if the piece has that
        // entity, and "{2 * 3}" gives the text of 6.
        if (word == "piece") return name_;
        if (const TextNode* const entities = Find(piece_->Nodes, "Entities"))
            if (Find(entities->Parts, word)) return name_ + "." + std::string(word);
        return ToText(Compute(node, word));
    }

    // All waypoints to which a path of an entity leads, when its text stands for several.
    std::optional<std::vector<std::string>> EntriesFor(const TextNode& path, std::string_view entity) const {
        // No list and an empty list differ: without a list Fill copies the node once, with an
        // empty one it leaves the item out. So a path to "{next}" disappears in the last piece.
        if (!path.IsItem()) return {};
        for (const TextNode& field : path.Parts) {
            if (field.Value == "{next}") return next_;
            if (field.Value == "{near}") return near_;
            if (field.Value == "{others}") return Entries(entity);
        }
        return {};
    }

    // `way` is where a path leads; `entity` is the one to which the node belongs.
    TextNode Fill(const TextNode& node, std::string_view way = {}, std::string_view entity = {}) const {
        // Name and line are kept, so that mistakes in the filled text are reported at their place
        // in the piece.
        TextNode filled{node.Name, {}, node.Line, {}};
        std::string_view rest = node.Value;
        while (!rest.empty()) {
            const std::size_t start = std::min(rest.find('{'), rest.size()), end = rest.find('}', start);
            filled.Value += rest.substr(0, start);
            if (start == rest.size()) break;
            // In "{piece}.Top", start is 0 and end is 6: the word has 5 characters, 7 are removed,
            // and ".Top" remains. Without a closing brace the word runs to the end of the text,
            // and min keeps the removal within it.
            const std::string_view word = rest.substr(start + 1, end - start - 1);
            const bool isWay = word == "next" || word == "near" || word == "others";
            filled.Value += isWay ? std::string(way) : ValueOf(node, word);
            rest.remove_prefix(std::min(end, rest.size() - 1) + 1);
        }
        for (const TextNode& part : node.Parts) {
            // Directly below "Entities" each part is an entity. Deeper nodes inherit it as their
            // owner, so that "{others}" can leave it out.
            const std::string_view owner = node.Name == "Entities" ? std::string_view(part.Name) : entity;
            // Three waypoints turn one path into three, each filled with its own name.
            if (const auto entries = EntriesFor(part, owner))
                for (const std::string& entry : *entries) filled.Parts.push_back(Fill(part, entry, owner));
            else
                filled.Parts.push_back(Fill(part, way, owner));
        }
        return filled;
    }

    void ReadEntities(FieldReader& reader, const std::vector<TextNode>& nodes, Map& map) const {
        for (const TextNode& node : nodes)
            reader.Within(node, node.Name, [&] {
                FieldReader::CheckName(nodes, node);
                FieldReader::CheckParts(node);
                map.Entities.push_back(ReadEntity(reader, node.Parts));
                auto& entity = dynamic_cast<FlatEntityPrototypeContainer&>(*map.Entities.back());
                // Such an entity keeps its rotation, and its collider's shape turns instead. That
                // works only from a rotation of 0, where a quarter turn leaves a box along the
                // axes; otherwise the transform gets the degrees. Transform3D has to be checked
                // for being empty before its first element is read.
                const bool isLevel = KeepsRotation(entity) && !entity.Collider3D.empty() &&
                                     !entity.Transform3D.empty() &&
                                     entity.Transform3D[0].Rotation == FixedVector3();
                if (isLevel)
                    for (auto& collider : entity.Collider3D) Turn(collider.Shape);
                for (auto& transform : entity.Transform3D) {
                    transform.Position = stand_.Place(transform.Position);
                    if (!isLevel) transform.Rotation.Y += stand_.Degrees();
                }
                // Components with a MoveWith take the stand themselves; the others are skipped at
                // compile time.
                FieldsOf<ComponentPrototypes>::Visit(entity, [&](std::string_view, auto& parts) {
                    for (auto& part : parts)
                        if constexpr (requires { part.MoveWith(stand_); }) part.MoveWith(stand_);
                });
            });
    }

    // The offset is relative to its owner, so it is turned but not moved. Half extents of 3 and 1
    // along X and Z become 1 and 3 when the stand is across.
    void Turn(Lockstep::Shape3D& shape) const {
        shape.Offset = stand_.Turn(shape.Offset);
        if (stand_.IsAcross()) std::swap(shape.HalfExtents.X, shape.HalfExtents.Z);
    }
    void Place(Lockstep::StaticCollider3D& collider) const {
        collider.Position = stand_.Place(collider.Position);
        // An unrotated collider stays so and has its shape turned; a rotated one gets the degrees
        // on top.
        if (collider.Rotation == FixedVector3())
            Turn(collider.Shape);
        else
            collider.Rotation.Y += stand_.Degrees();
    }
    void Place(CheckPoint& point) const {
        point.rebirthPosition = stand_.Place(point.rebirthPosition);
        point.rebirthRotation += stand_.Degrees();
        if (stand_.IsAcross()) std::swap(point.halfX, point.halfZ);
    }
    void Place(MapPoint& point) const {
        point.position = stand_.Place(point.position);
        point.rotation += stand_.Degrees();
    }

    std::string name_;
    const Piece* piece_;
    Numbers numbers_;
    Stand stand_;
    // Waypoints that lead into the piece behind this one, and into those around it.
    std::vector<std::string> next_, near_;
};

}  // namespace

void ReadCourse(const std::string& file, const std::vector<TextNode>& nodes, const Pieces& pieces,
                TextNames& names, Map& map, MapSetting& setting) {
    std::vector<SetPiece> course;
    FieldReader reader(file, names);
    Stand stand;
    for (const TextNode& node : nodes)
        reader.Within(node, node.Name, [&] {
            if (course.size() == MostLines) throw FormatException("a course has 200 pieces at most");
            FieldReader::CheckName(nodes, node);
            FieldReader::CheckValue(node);
            if (!TextNames::IsUsable(node.Name)) throw FormatException("no field could name this piece");
            course.emplace_back(node, static_cast<int>(course.size()) + 1, pieces, names, stand);
            std::ranges::move(course.back().Entities(), std::back_inserter(names.Entities));
        });
    // This needs a pass of its own, because "{next}" and "{near}" can lead to later pieces, whose
    // names have to be in names.Entities before a text with them is read.
    for (std::size_t i = 0; i < course.size(); ++i) {
        std::vector<std::string> next, near;
        // A piece that only stands on another one, as a cannon does, has no waypoints.
        for (std::size_t j = i + 1; j < course.size() && next.empty(); ++j) next = course[j].Entries();
        // The number "near" of course[i] sets the distance, so each piece decides how far it looks
        // around.
        for (const SetPiece& other : course)
            if (other.IsNear(course[i])) std::ranges::move(other.Entries(), std::back_inserter(near));
        course[i].AddTo(map, setting, names, std::move(next), std::move(near));
    }
    // The names were collected in the order in which AddTo appends the entities, so both lists
    // match index by index, provided that they began empty.
    map.Names = names.Entities;
}

}  // namespace Simulation

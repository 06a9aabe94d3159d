#include "tools/art/fonts/FaceCutter.h"

#include <bit>
#include <harfbuzz/hb-ot.h>
#include <harfbuzz/hb-subset.h>
#include <harfbuzz/hb.h>
#include <memory>
#include <optional>

#include "framework/core/base/Exceptions.h"
#include "platform/fonts/EndWith.h"

namespace Art {
namespace {

using Fonts::EndWith;
using Blob = std::unique_ptr<hb_blob_t, EndWith<hb_blob_destroy>>;
using Face = std::unique_ptr<hb_face_t, EndWith<hb_face_destroy>>;
using Font = std::unique_ptr<hb_font_t, EndWith<hb_font_destroy>>;
using Input = std::unique_ptr<hb_subset_input_t, EndWith<hb_subset_input_destroy>>;
using Buffer = std::unique_ptr<hb_buffer_t, EndWith<hb_buffer_destroy>>;

// Characters up to here have kerning: Latin with all its accents.
constexpr char32_t LastKerned = 0x24F;
// The most pairs that fit into one table.
constexpr std::size_t PairsOfTable = 10920;

// Left and Right are glyph numbers of the cut face, and Distance is in units of the font.
struct Pair {
    std::uint16_t Left;
    std::uint16_t Right;
    std::int16_t Distance;
};

std::string NameOf(hb_face_t* face, hb_ot_name_id_t id) {
    unsigned size = 0;
    // The first call only measures. HarfBuzz returns the length without the closing zero but
    // writes that zero too, hence one more. A name of 4 letters gets room for 5, the second call
    // sets the size to 4, and resize drops the zero. A name that the face lacks comes out empty.
    size = hb_ot_name_get_utf8(face, id, HB_LANGUAGE_INVALID, &size, nullptr) + 1;
    std::string name(size, '\0');
    hb_ot_name_get_utf8(face, id, HB_LANGUAGE_INVALID, &size, name.data());
    name.resize(size);
    return name;
}

Face FindFamily(hb_blob_t* file, const std::string& family) {
    std::string others;
    // A collection holds several faces in one file. The first whose family matches exactly is
    // taken, and the names passed on the way are kept for the message.
    for (unsigned index = 0; index < hb_face_count(file); ++index) {
        Face face(hb_face_create(file, index));
        const std::string name = NameOf(face.get(), HB_OT_NAME_ID_FONT_FAMILY);
        if (name == family) return face;
        others += (others.empty() ? "" : ", ") + name;
    }
    throw Varnis::FormatException("the file has no family \"" + family + "\", only: " + others);
}

std::optional<hb_codepoint_t> GlyphOf(hb_font_t* font, char32_t character) {
    hb_codepoint_t glyph = 0;
    // Null for a character that the face lacks, so that it is not mistaken for glyph 0.
    if (!hb_font_get_nominal_glyph(font, character, &glyph)) return std::nullopt;
    return glyph;
}

// How much further apart two characters stand than without kerning, in units of the font. Mostly less than 0.
std::int16_t DistanceOf(hb_font_t* font, hb_buffer_t* buffer, char32_t left, char32_t right) {
    const hb_codepoint_t text[] = {left, right};
    // Ligatures and the like would hide the pair.
    static constexpr hb_tag_t others[] = {HB_TAG('l', 'i', 'g', 'a'), HB_TAG('c', 'l', 'i', 'g'),
                                          HB_TAG('c', 'c', 'm', 'p'), HB_TAG('c', 'a', 'l', 't')};
    hb_feature_t features[std::size(others)];
    // The value 0 turns a feature off, here over the whole text.
    for (std::size_t index = 0; index < std::size(others); ++index)
        features[index] = {others[index], 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    // Clearing also resets direction and script, so they are set again for each pair. The buffer
    // itself is reused, as there are thousands of pairs.
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_codepoints(buffer, text, 2, 0, 2);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, HB_SCRIPT_LATIN);
    hb_shape(font, buffer, features, std::size(features));
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    // If the characters still did not become one glyph each, no distance can be told for them.
    if (count != 2) return 0;
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    // Kerning changes the advance of the left glyph. If it is 600 wide by itself and advances by
    // 560 in the pair, the result is -40. After shaping, `codepoint` holds the number of a glyph,
    // not a character.
    return static_cast<std::int16_t>(positions[0].x_advance -
                                     hb_font_get_glyph_h_advance(font, glyphs[0].codepoint));
}

// The pairs of the whole face, with the numbers that their glyphs have in the cut one.
std::vector<Pair> PairsOf(hb_face_t* whole, hb_face_t* cut) {
    const Font font(hb_font_create(whole));
    const Font cutFont(hb_font_create(cut));
    const Buffer buffer(hb_buffer_create());
    std::vector<std::pair<hb_codepoint_t, char32_t>> glyphs;
    // Starts after the space. Asking the cut face leaves out characters that were not kept, and
    // gives the numbers that the table needs.
    for (char32_t character = U'!'; character <= LastKerned; ++character)
        if (const auto glyph = GlyphOf(cutFont.get(), character)) glyphs.emplace_back(*glyph, character);
    // Sorted by glyph, for two reasons: unique only finds equal neighbours, and the table must
    // list its pairs in order of left and then right glyph, as it is searched by halves. The two
    // loops below keep that order.
    std::sort(glyphs.begin(), glyphs.end());
    // Characters can share a glyph, as the two mu do.
    const auto isSame = [](const auto& left, const auto& right) { return left.first == right.first; };
    // Of the characters that share a glyph, the one with the lowest code stays. Without this, the
    // same pair would be listed twice.
    glyphs.erase(std::unique(glyphs.begin(), glyphs.end(), isSame), glyphs.end());

    std::vector<Pair> pairs;
    for (const auto& [left, leftCharacter] : glyphs) {
        for (const auto& [right, rightCharacter] : glyphs) {
            // Measured by character in the whole face, but stored below with the glyph numbers of
            // the cut one.
            const std::int16_t distance = DistanceOf(font.get(), buffer.get(), leftCharacter, rightCharacter);
            if (distance != 0)
                pairs.push_back(
                    {static_cast<std::uint16_t>(left), static_cast<std::uint16_t>(right), distance});
        }
    }
    return pairs;
}

// The table "kern", whose numbers have 16 bits, the highest byte first.
std::string KerningTable(const std::vector<Pair>& pairs) {
    std::string table;
    // Writes the lower 16 bits. A distance of -40 is cast to 65496 first and becomes the bytes FF
    // D8.
    const auto append = [&table](std::size_t number) {
        table += static_cast<char>(number >> 8);
        table += static_cast<char>(number);
    };
    append(0);
    // Rounded up: 10920 pairs need one table, and 10921 need two.
    append((pairs.size() + PairsOfTable - 1) / PairsOfTable);
    for (std::size_t first = 0; first < pairs.size(); first += PairsOfTable) {
        const std::size_t count = std::min(PairsOfTable, pairs.size() - first);
        const std::size_t searched = std::bit_floor(count);
        append(0);
        // The length in bytes: 14 for the seven numbers at the head of a table and 6 for each
        // pair. The full 10920 pairs give 65534, which still fits into 16 bits; one pair more
        // would not.
        append(14 + 6 * count);
        // Horizontal kerning, as a sorted list of pairs.
        append(1);
        append(count);
        // These three numbers help a reader to search by halves, starting from the largest power
        // of two within the count. For 10 pairs that is 8, so they are 6 * 8 = 48, then 3 as 8 is
        // 2 to the power of 3, and 6 * 2 = 12 for the rest.
        append(6 * searched);
        append(static_cast<std::size_t>(std::bit_width(searched) - 1));
        append(6 * (count - searched));
        for (std::size_t index = first; index < first + count; ++index) {
            append(pairs[index].Left);
            append(pairs[index].Right);
            append(static_cast<std::uint16_t>(pairs[index].Distance));
        }
    }
    return table;
}

Face Cut(hb_face_t* face, const std::vector<std::pair<char32_t, char32_t>>& characters) {
    const Input input(hb_subset_input_create_or_fail());
    if (input == nullptr) throw Varnis::FormatException("there is no memory to cut it");
    hb_subset_input_set_flags(input.get(), HB_SUBSET_FLAGS_NO_HINTING | HB_SUBSET_FLAGS_NOTDEF_OUTLINE);
    // Both ends of a range are included.
    for (const auto& [first, last] : characters)
        hb_set_add_range(hb_subset_input_unicode_set(input.get()), first, last);
    // The set belongs to the input, so it is not freed here. GPOS can go because its kerning
    // returns in the table "kern", and without GSUB no glyphs are kept for ligatures and other
    // substitutes.
    hb_set_t* dropped = hb_subset_input_set(input.get(), HB_SUBSET_SETS_DROP_TABLE_TAG);
    for (const char* table : {"name", "GPOS", "GSUB", "GDEF", "BASE", "vhea", "vmtx", "VORG", "gasp"})
        hb_set_add(dropped, hb_tag_from_string(table, 4));
    Face cut(hb_subset_or_fail(face, input.get()));
    if (cut == nullptr) throw Varnis::FormatException("the face cannot be cut down");
    return cut;
}

}  // namespace

CutFace CutFaceDown(const std::filesystem::path& file, const std::string& family,
                    const std::vector<std::pair<char32_t, char32_t>>& characters) {
    const Blob blob(hb_blob_create_from_file_or_fail(file.c_str()));
    if (blob == nullptr) throw Varnis::FormatException("the file cannot be read: " + file.string());
    const Face whole = FindFamily(blob.get(), family);
    const Face cut = Cut(whole.get(), characters);
    if (const std::vector<Pair> pairs = PairsOf(whole.get(), cut.get()); !pairs.empty()) {
        const std::string table = KerningTable(pairs);
        // HarfBuzz makes its own copy of the bytes, since `table` ends with this block while the
        // face lives on.
        const Blob kerning(hb_blob_create(table.data(), static_cast<unsigned>(table.size()),
                                          HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr));
        // Tables can be added because hb_subset_or_fail returns a face that is still being built.
        // A face without pairs gets no such table.
        hb_face_builder_add_table(cut.get(), HB_TAG('k', 'e', 'r', 'n'), kerning.get());
    }
    // This puts the tables together into the bytes of a font file, so it must follow the last
    // change to the face. The bytes belong to `result` and are valid as long as it lives.
    const Blob result(hb_face_reference_blob(cut.get()));
    unsigned size = 0;
    const char* bytes = hb_blob_get_data(result.get(), &size);
    return {{bytes, bytes + size},
            NameOf(whole.get(), HB_OT_NAME_ID_COPYRIGHT) + ". " + NameOf(whole.get(), HB_OT_NAME_ID_LICENSE)};
}

}  // namespace Art

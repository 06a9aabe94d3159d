/*
 * Passes a font as its licence and faces, then builds a new Font from the result, also when
 * nothing has changed.
 */
#include "platform/engine/assets/FontAsset.h"

#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

// Gives Fonts::FaceFile the Describe method that a list of fields needs.
struct FaceFields {
    Fonts::FaceFile File;

    void Describe(Fields& fields) {
        fields("growth", File.Growth);
        fields.Block("bytes", File.Bytes);
    }
};

}  // namespace

void FontAsset::Describe(Fields& fields) {
    Fonts::FontFile file = Font ? Font->File() : Fonts::FontFile();
    std::vector<FaceFields> faces;
    for (Fonts::FaceFile& face : file.Faces) faces.push_back({std::move(face)});
    fields("licence", file.Licence);
    fields("faces", faces);
    // The old faces were moved from, so they must go before the passed ones are added.
    file.Faces.clear();
    for (FaceFields& face : faces) file.Faces.push_back(std::move(face.File));
    Font = std::make_shared<Fonts::Font>(std::move(file));
}

}  // namespace Engine

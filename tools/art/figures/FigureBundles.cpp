/*
 * Writes the bundles of all figures. Make reads the palette, the wardrobe and the moves, in this
 * order because each needs the one before or its skeleton, and writes the controllers. Then it
 * goes through both details and writes a skeleton, each part and each outfit, every one through
 * the same `write`.
 */
#include "tools/art/figures/FigureBundles.h"

#include "framework/core/threading/ForEachAtOnce.h"
#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Moves.h"

namespace Art {

namespace {

void Make(IOutput& output) {
    Engine::Application& application = Engine::Application::Current();
    const Palette palette("art/palette.txt");
    const Wardrobe wardrobe("art/figures", palette);
    const Moves moves("art/figures", wardrobe.Skeleton());
    moves.Write(output, application.Bundles().Kinds());

    const auto write = [&](const Handle<GameObject>& root) {
        const auto figure = std::make_shared<Engine::Template>(root);
        figure->SetName(root->Name());
        Engine::BundleWriter bundle("avatar/" + Varnis::ToLower(root->Name()) + ".ab",
                                    application.Bundles().Kinds());
        // Skeletons hold a controller that moves.Write has already put into its own bundle.
        moves.LeaveOut(bundle);
        bundle.Add(figure);
        output.Write(bundle);
    };
    for (const Detail detail : {Detail::High, Detail::Low}) {
        const FigureMaker maker(application.Scenes(), wardrobe, moves.For(detail));
        write(maker.MakeSkeleton(detail));
        struct Made {
            const Wardrobe::Part* Part;
            std::shared_ptr<Engine::Mesh> Mesh;
            std::shared_ptr<Engine::Mesh> FarMesh;
        };
        std::vector<Made> parts;
        for (const Wardrobe::Part& part : wardrobe.Parts()) parts.push_back({&part, nullptr, nullptr});
        // Each call changes only its own element, and the vector does not grow meanwhile, so the
        // meshes can be made at once. Templates are created in the shared scenes and follow one by
        // one, in the order of the wardrobe.
        Varnis::ForEachAtOnce(parts, [&](Made& made) {
            made.Mesh = wardrobe.MakeMesh(*made.Part, detail);
            // At high detail this stays null, which MakePart accepts.
            if (detail == Detail::Low) made.FarMesh = wardrobe.MakeMesh(*made.Part, Detail::Far);
        });
        for (const Made& made : parts) write(maker.MakePart(*made.Part, made.Mesh, made.FarMesh));
        for (const Wardrobe::Outfit& outfit : wardrobe.Outfits()) write(maker.MakeFigure(outfit, detail));
    }
}

}  // namespace

Maker FigureBundles() {
    // Make reads the first two paths. The others hold code that shapes the result, such as
    // TextFields, through which the controllers are read.
    return {"figures",
            {"art/figures", "art/palette.txt", "tools/art/figures", "tools/art/solids",
             "framework/engine/TextFields.cpp", "platform/engine"},
            Make};
}

}  // namespace Art

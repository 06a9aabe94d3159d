#pragma once

#include <fstream>
#include <iterator>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

// The package "Test", with a picture and a text style. Add components to the plan, and children by
// BenchChild.
inline PackagePlan BenchPackage() {
    PackagePlan plan{.Name = "Test", .Sheets = {{256, 256}}};
    plan.Styles.push_back({.Name = "body", .Size = 28});
    plan.Pictures.push_back({.Path = "face", .X = 10, .Y = 10, .Width = 64, .Height = 64, .Size = {32, 32}});
    return plan;
}

inline NodePlan BenchChild(NodeKind kind, const char* name, const Vector2& place) {
    NodePlan node{.Kind = kind, .Name = name, .Position = place, .Size = {200, 40}};
    if (kind == NodeKind::Text) node.Text = name, node.Style = "body";
    if (kind == NodeKind::Image) node.Icon = "ui://Test/face", node.Size = {32, 32};
    node.Colour = {255, 255, 255, 255};
    return node;
}

// A root with the package of `plan`.
struct BenchScreen {
    explicit BenchScreen(const PackagePlan& plan) {
        const auto texture = Engine::Texture::Create(256, 256);
        root->Packages().Add(WritePackage(plan), "Test", [=](const std::string&, const std::string&) {
            return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(texture);
        });
    }
    static Fonts::Font OpenFont() {
        std::ifstream file("tests/files/Small.font", std::ios::binary);
        const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
        return Fonts::Font(Fonts::ReadFont(bytes));
    }

    Fonts::Font font = OpenFont();
    const Ref<Root> root = MakeRef<Root>(font);
};

}  // namespace Kui

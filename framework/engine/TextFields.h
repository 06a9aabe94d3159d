#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "platform/engine/scene/Fields.h"

namespace Varnis::Engine3D {

// What names in a text stand for. Each function gives null for a name that it does not know.
struct TextNames {
    std::function<std::shared_ptr<Engine::Asset>(const std::string& name)> Asset = nullptr;
    std::function<Engine::Handle<Engine::GameObject>(const std::string& name)> Object = nullptr;
    std::function<const Engine::Colour*(const std::string& name)> Colour = nullptr;
};

// Reads the fields of a component, an asset or a setting from a text, by their names:
//
//     parameters:
//       - name: MoveSpeed
//         kind: Number
//     bones: chest armL
//
// A field that is not written keeps its value. A list of single words may stand in one line. A name that is
// no field, or a value that cannot be right, raises FormatException with file and line.
class TextFields final : public Engine::Fields {
public:
    TextFields(std::string file, const TextNames& names) : file_(std::move(file)), names_(names) {}

    template <class T>
    void Read(const TextNode& node, T& object) {
        levels_.push_back({&node, {}});
        object.Describe(*this);
        CheckNames();
        levels_.pop_back();
    }

private:
    // The field or list item that is being read. `Node` is null when nothing is written for it.
    struct Level {
        const TextNode* Node;
        std::vector<std::string> Asked;  // the names of the fields that the object has asked for
    };

    void Begin(std::string_view name) override;
    void BeginItem(std::size_t index) override;
    void End() override;
    void CheckNames() const;

    void Value(bool& value) override;
    void Value(std::int32_t& value) override { ReadNumber(value); }
    void Value(std::uint32_t& value) override { ReadNumber(value); }
    void Value(float& value) override { ReadNumber(value); }
    void Value(std::string& value) override;
    void Value(std::span<float> values) override;
    void Choice(std::int32_t& value, std::span<const std::string_view> names) override;
    void Paint(Engine::Colour& colour) override;
    void Bytes(Row& row) override;
    void Reference(Engine::Handle<Engine::GameObject>& object) override;
    void Reference(std::shared_ptr<Engine::Asset>& asset) override;
    std::size_t Count(std::size_t count) override;
    [[noreturn]] void Fail(const std::string& what) override;

    template <class T>
    void ReadNumber(T& value);
    // Null when nothing is written for the present field.
    const std::string* Text() const;

    const std::string file_;
    const TextNames& names_;
    std::vector<Level> levels_;
    std::vector<std::unique_ptr<TextNode>> words_;  // items that stand in one line
};

}  // namespace Varnis::Engine3D

/*
 * Stands between a painter and a real device, and hands each call on at once. While Note runs, it
 * also stores passes, constants, draws and finishes as closures that take a device. DrawNoted runs
 * these in their old order on the inner device itself, so a replay is not noted again. Creating
 * and filling textures or geometry is not stored, so a replay uses their present contents. Each
 * shader gets a white twin when it is created, which a replay in white puts in its place.
 */
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "platform/graphics/IDevice.h"

namespace Fight {

// Passes all calls on to another device. It can note the calls of a picture and repeat them: the same
// triangles with the same shaders, without the work of finding them.
class CallRecorder final : public Graphics::IDevice {
public:
    explicit CallRecorder(std::shared_ptr<IDevice> device) : device_(std::move(device)) {}

    // Drops the earlier notes first. The picture is really drawn while it is noted, so a caller
    // who measures next should call Wait in between.
    void Note(const std::function<void()>& draw) {
        steps_.clear();
        isNoting_ = true;
        draw();
        isNoting_ = false;
    }
    void DrawNoted() {
        for (const Step& step : steps_) step(*device_);
    }
    // Draws the same triangles in plain white.
    void DrawNotedInWhite() {
        // The steps look at this flag when they run, not when they are noted, so one recording
        // serves both kinds of replay.
        isWhite_ = true;
        DrawNoted();
        isWhite_ = false;
    }
    // Waits until the device has drawn everything.
    void Wait() {
        // The pixel itself is not used. Its value can't be known before the drawing into the last
        // target is done, so reading it back holds the caller until then.
        std::array<std::byte, 4> pixel{};
        device_->Read(target_, {0, 0, 1, 1}, pixel);
    }

    Graphics::Abilities Describe() const override { return device_->Describe(); }
    bool CanShow(Graphics::PixelFormat format) const override { return device_->CanShow(format); }
    std::unique_ptr<Graphics::Texture> CreateTexture(const Graphics::TextureSettings& settings) override {
        return device_->CreateTexture(settings);
    }
    std::unique_ptr<Graphics::Geometry> CreateGeometry(const Graphics::GeometrySettings& settings) override {
        return device_->CreateGeometry(settings);
    }
    std::unique_ptr<Graphics::Target> CreateTarget(const Graphics::TargetSettings& settings) override {
        return device_->CreateTarget(settings);
    }
    std::unique_ptr<Graphics::Shader> CreateShader(const Graphics::ShaderSettings& settings) override {
        auto shader = device_->CreateShader(settings);
        // Only the fragment part is exchanged. The vertex part stays, so the white triangles cover
        // the same places.
        Graphics::ShaderSettings white = settings;
        white.Fragment = "out vec4 result;\nvoid main() { result = vec4(1.0); }\n";
        white_[shader.get()] = device_->CreateShader(white);
        return shader;
    }
    void ReleaseCompiler() override { device_->ReleaseCompiler(); }
    void WriteRows(Graphics::Texture& texture, int firstRow, int rows,
                   std::span<const std::byte> pixels) override {
        device_->WriteRows(texture, firstRow, rows, pixels);
    }
    void WriteVertices(Graphics::Geometry& geometry, std::size_t firstByte,
                       std::span<const std::byte> vertices) override {
        device_->WriteVertices(geometry, firstByte, vertices);
    }
    void WriteIndices(Graphics::Geometry& geometry, std::size_t first,
                      std::span<const std::uint32_t> indices) override {
        device_->WriteIndices(geometry, first, indices);
    }
    void SetConstants(std::span<const std::byte> constants) override {
        device_->SetConstants(constants);
        if (isNoting_)
            steps_.push_back([kept = std::vector(constants.begin(), constants.end())](IDevice& to) {
                to.SetConstants(kept);
            });
    }
    void Begin(const Graphics::Pass& pass) override {
        device_->Begin(pass);
        target_ = pass.Target;
        // Copies the pass, but not the target it points to, which must live as long as the notes.
        if (isNoting_) steps_.push_back([pass](IDevice& to) { to.Begin(pass); });
    }
    void Draw(const Graphics::DrawCall& call) override {
        device_->Draw(call);
        if (!isNoting_) return;
        steps_.push_back([this, call](IDevice& to) {
            Graphics::DrawCall again = call;
            // Finds the twin by the address of the shader; `at` throws for a shader that was not
            // created through this recorder.
            if (isWhite_) again.Shader = white_.at(call.Shader).get();
            to.Draw(again);
        });
    }
    void Finish(const Graphics::Target& target) override {
        device_->Finish(target);
        // Holds a reference, so the target must still exist at each replay.
        if (isNoting_) steps_.push_back([&target](IDevice& to) { to.Finish(target); });
    }
    void Read(const Graphics::Target* target, const Graphics::Area& area,
              std::span<std::byte> pixels) override {
        device_->Read(target, area, pixels);
    }

private:
    using Step = std::function<void(IDevice&)>;

    // Declared first and so released last, after the shaders in white_ that it made.
    const std::shared_ptr<IDevice> device_;
    std::vector<Step> steps_;
    std::map<const Graphics::Shader*, std::unique_ptr<Graphics::Shader>> white_;
    bool isNoting_ = false;
    bool isWhite_ = false;
    const Graphics::Target* target_ = nullptr;  // that of the last pass
};

}  // namespace Fight

/*
 * Prepares zone events for the wire, and reads unit positions with little overhead. Launch data
 * and effects are represented by their mSN, which BeforeWrite stores and EndRead looks up.
 * Position records are decoded straight from the bytes if the input is a memory stream with VLQ
 * numbers, and through InputArchive otherwise. Both ways must give the same records and leave the
 * stream behind the last one.
 */
#include <algorithm>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/io/stream/InputStream.h"
#include "zone/data/Launches.schema.h"
#include "zone/data/root/TemplateManager.h"
#include "zone/messages/ObjectRecords.schema.io.h"
#include "zone/messages/StreamParts.h"
#include "zone/messages/ZoneNotifies.schema.h"

namespace Orbel::Data::Message {

namespace {

// Reads records directly from memory, because there are hundreds of them in every frame. Rare parts are read
// through the stream.
class MemoryArchive {
public:
    // The io functions test this at compile time; OptionalVector3, for one, then creates its
    // position before reading.
    static constexpr bool IsWriting = false;

    // Starts where the stream stands, but no later than its end. From here on the stream does not
    // follow next_ until Leave is called.
    MemoryArchive(IO::IInputStream& stream, const IO::MemoryStream& memory)
        : stream_(stream),
          begin_(memory.Data().data()),
          end_(begin_ + memory.Data().size()),
          next_(begin_ + std::min(stream.Position(), stream.Length())) {}

    void U8(std::uint8_t& value) { value = *Take(1); }
    void F32(float& value) { value = IO::LoadNumber<float>(Take(4)); }
    // A number below 128 is a single byte with its top bit clear, so 0x05 is simply 5. Longer
    // numbers, and the end of the data, go to the slow branch, where Take throws if bytes run out.
    void VU32(std::uint32_t& value) {
        if (next_ != end_ && *next_ < 0x80) [[likely]]
            value = *next_++;
        else
            value =
                IO::VLQEdian::FromCode<std::uint32_t>(IO::VLQEdian::ReadCode([this] { return *Take(1); }));
    }
    // The stream reads the text, so it is first moved to next_, and next_ is then taken from it
    // again. Otherwise bytes would be read twice or skipped.
    void UTF(Text& value) {
        Leave();
        value = stream_.GetUTF();
        next_ = begin_ + stream_.Position();
    }
    void Body(auto& value) { value.io(*this); }

    // Sets the stream to the end of what was read.
    void Leave() { stream_.SetPosition(next_ - begin_); }

private:
    // Compares the bytes that are left, because next_ + count could point outside the buffer.
    // Returns the old place and moves past the bytes taken.
    const std::uint8_t* Take(std::ptrdiff_t count) {
        if (end_ - next_ < count) Varnis::Throw<Varnis::EOFException>("EOF of stream");
        return std::exchange(next_, next_ + count);
    }

    IO::IInputStream& stream_;
    const std::uint8_t* const begin_;
    const std::uint8_t* const end_;
    const std::uint8_t* next_;
};

}  // namespace

// Gives 0 as long as there is no Sync.
std::uint32_t AddUnitEvent::unit_id() const {
    return Sync != nullptr ? Sync->ObjectID : 0;
}
std::uint32_t AddItemEvent::unit_id() const {
    return Sync != nullptr ? Sync->ObjectID : 0;
}

std::int32_t AddSpellEvent::spell_template_id() const {
    return launch_data != nullptr ? launch_data->SpellID : 0;
}
void AddSpellEvent::BeforeWrite(Template::TemplateManager&) {
    if (launch_data != nullptr) launch_data_sn = launch_data->mSN;
}
void AddSpellEvent::EndRead(Template::TemplateManager& templates) {
    // With this flag the sender is the launcher, so its ID is copied from there.
    if (IsLauncherSender()) sender_unit_id = launcher_unit_id;
    if (launch_data_sn != 0) launch_data = templates.GetSnData<Misc::LaunchSpell>(launch_data_sn);
}

void AddEffectEvent::BeforeWrite(Template::TemplateManager&) {
    if (effect != nullptr) effect_sn = effect->mSN;
}
void AddEffectEvent::EndRead(Template::TemplateManager& templates) {
    effect = templates.GetSnData<Misc::LaunchEffect>(effect_sn);
}

bool SyncPosEvent::Init(std::int32_t unit_count, std::int64_t passtime) {
    pass_time_ms = passtime;
    // Bit 2 marks an event without units.
    return !mask.Set(2, unit_count < 1);
}
// The own list is emptied first, so units_pos must not be that same list.
void SyncPosEvent::SetUnitList(const ArrayList<UnitSyncPos>& units_pos) {
    readed_units_pos->Clear();
    readed_units_pos->AddRange(units_pos);
}
void SyncPosEvent::ReadRecords(IO::IInputStream& stream) {
    const std::int32_t count = stream.GetVS32();
    // Refuses a negative or too large count before any place is added.
    CheckCount(stream, count);
    ArrayList<UnitSyncPos>& records = *readed_units_pos;
    records.Clear();
    const auto* const input = dynamic_cast<const IO::InputStream*>(&stream);
    const auto* const memory =
        input != nullptr ? dynamic_cast<const IO::MemoryStream*>(input->GetStream().Get()) : nullptr;
    // MemoryArchive decodes only VLQ numbers, so both conditions are needed.
    if (memory != nullptr && stream.USE_VLQ()) {
        MemoryArchive archive(stream, *memory);
        for (std::int32_t i = 0; i < count; ++i) archive.Body(records.AddPlace());
        // Without this the stream would stay at an earlier place, and the next read would take
        // record bytes for something else.
        archive.Leave();
    } else {
        IO::InputArchive archive(stream);
        for (std::int32_t i = 0; i < count; ++i) archive.Body(records.AddPlace());
    }
}
// Renew calls this for a used message, so a new field must be reset here too. The list of records
// can keep its memory for the next frame.
void SyncPosEvent::Reset() {
    static_cast<ZoneNotify&>(*this) = ZoneNotify();
    mask = {};
    pass_time_ms = 0;
    ClearForNext(readed_units_pos);
}

}  // namespace Orbel::Data::Message

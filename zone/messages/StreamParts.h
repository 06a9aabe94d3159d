#pragma once

#include <cstdint>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/io/stream/InputArchive.h"
#include "framework/io/stream/OutputArchive.h"
#include "zone/data/Basics.h"

// Helpers for io functions, for formats that the operations of the archives cannot express.
namespace Orbel::Data::Message {

// Calls write(output) or read(input) with the stream of the archive, depending on what the archive does.
template <class Archive, class Write, class Read>
void OnStream(Archive& archive, Write write, Read read) {
    struct Part : Varnis::IO::IExternalizable {
        Part(Write& write, Read& read) : write(write), read(read) {}
        void WriteExternal(Varnis::IO::IOutputStream& output) override { write(output); }
        void ReadExternal(Varnis::IO::IInputStream& input) override { read(input); }
        Write& write;
        Read& read;
    } part(write, read);
    archive.Body(part);
}

inline void CheckCount(const Varnis::IO::IOStream& stream, std::int64_t count) {
    if (count >= 0 && count <= stream.ARRAY_LIMIT) return;
    throw Varnis::IOException(std::string("Collection ") + (count < 0 ? "under" : "over") +
                              "flow : " + std::to_string(count));
}

// Reads or writes a list that is never null. Reading uses the memory of the list again. each(archive,
// element) reads or writes one element.
template <class Archive, class T, class Each>
void ListInPlace(Archive& archive, ArrayList<T>& list, Each each) {
    OnStream(
        archive,
        [&](Varnis::IO::IOutputStream& output) {
            Varnis::IO::OutputArchive elements(output);
            output.PutList(list, [&](T& element) { each(elements, element); });
        },
        [&](Varnis::IO::IInputStream& input) {
            Varnis::IO::InputArchive elements(input);
            const std::int32_t count = input.GetVS32();
            CheckCount(input, count);
            list.Clear();
            for (std::int32_t i = 0; i < count; ++i) each(elements, list.AddPlace());
        });
}

// Empties a list in a message that is used again. The list keeps its memory, unless that is large or the list
// is still referred to elsewhere; then a new list replaces it.
template <class T>
void ClearForNext(Ref<ArrayList<T>>& list) {
    if (list != nullptr && list.Shared().use_count() == 1 && list->Capacity() <= 1024) {
        list->Clear();
    } else {
        list = MakeRef<ArrayList<T>>();
    }
}

}  // namespace Orbel::Data::Message

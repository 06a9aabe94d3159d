#pragma once

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/io/stream/InputArchive.h"
#include "framework/io/stream/OutputArchive.h"
#include "zone/data/Basics.h"

// For bodies that the operations of the archives cannot tell.
namespace Orbel::Data::Message {

// Calls write(output) or read(input), whichever the archive does, with its stream.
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

// A list that is never null, whose memory is used again. each(archive, element) is one of its elements.
template <class Archive, class List, class Each>
void ListInPlace(Archive& archive, List& list, Each each) {
    using Varnis::IO::IInputStream;
    using Varnis::IO::IOutputStream;
    OnStream(
        archive,
        [&](IOutputStream& output) {
            Varnis::IO::OutputArchive elements(output);
            output.PutList(list, [&](auto& element) { each(elements, element); });
        },
        [&](IInputStream& input) {
            Varnis::IO::InputArchive elements(input);
            list.Clear();
            const auto read = [&] {
                typename List::ValueType element{};
                each(elements, element);
                return element;
            };
            if (input.GetList(read, list) < 0) throw Varnis::IOException("Collection underflow : no list");
        });
}

// For a message that is used again. The memory of the list stays, unless it is much or somebody has the list.
template <class T>
void ClearForNext(Ref<ArrayList<T>>& list) {
    if (list != nullptr && list.Shared().use_count() == 1 && list->Capacity() <= 1024) {
        list->Clear();
    } else {
        list = MakeRef<ArrayList<T>>();
    }
}

}  // namespace Orbel::Data::Message

#pragma once

#include <concepts>
#include <string>

#include "framework/io/stream/IExternalizable.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "framework/reflect/xml/XmlObjects.h"

namespace Varnis::XmlUtil {

using StreamFactory = Ref<const IO::IExternalizableFactory>;

// Whether an object is the same after it was written to a stream and read back: `xml` and `retxml` tell how
// it looks as XML before and after. An object that travels as a message goes through the stream once more
// before. An error stands in both texts and on the console, and is raised again.
bool ValidateObject(const Ref<Object>& data, const StreamFactory& factory, std::string& xml,
                    std::string& retxml);
// The same for an object that writes itself. An error stands in both texts and gives false.
bool ValidateExternalizable(const Ref<Object>& data, const StreamFactory& factory, std::string& xml,
                            std::string& retxml);

// Either of them, as the type T has it.
template <class T>
bool ValidateBin(const Ref<T>& data, const StreamFactory& factory, std::string& xml, std::string& retxml) {
    constexpr bool writesItself = std::derived_from<T, IO::IExternalizable>;
    const Ref<Object> object = data.template Cast<Object>();
    return writesItself ? ValidateExternalizable(object, factory, xml, retxml)
                        : ValidateObject(object, factory, xml, retxml);
}

}  // namespace Varnis::XmlUtil

#pragma once

#include <concepts>
#include <string>

#include "framework/io/stream/IExternalizable.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "framework/reflect/xml/XmlObjects.h"

namespace Varnis::XmlUtil {

using StreamFactory = Ref<const IO::IExternalizableFactory>;

// Whether an object is the same after it was written to a stream and read back: `xml` and `retxml` get the
// object as XML before and after. A serialisable object is written and read twice. On an error both texts get
// its report, which also goes to the console, and the error is thrown again.
bool ValidateObject(const Ref<Object>& data, const StreamFactory& factory, std::string& xml,
                    std::string& retxml);
// The same for an object that writes itself. On an error both texts get its report, and the result is false.
bool ValidateExternalizable(const Ref<Object>& data, const StreamFactory& factory, std::string& xml,
                            std::string& retxml);

// Calls the one of the two above that fits T.
template <class T>
bool ValidateBin(const Ref<T>& data, const StreamFactory& factory, std::string& xml, std::string& retxml) {
    constexpr bool writesItself = std::derived_from<T, IO::IExternalizable>;
    const Ref<Object> object = data.template Cast<Object>();
    return writesItself ? ValidateExternalizable(object, factory, xml, retxml)
                        : ValidateObject(object, factory, xml, retxml);
}

}  // namespace Varnis::XmlUtil

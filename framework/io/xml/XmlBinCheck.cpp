#include "framework/io/xml/XmlBinCheck.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/Console.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/codec/AutoMemoryStream.h"
#include "framework/io/codec/CloneUtils.h"

namespace Varnis::XmlUtil {

namespace {

std::string ReportOf(const std::exception& error) {
    return error.what() + ("\r\n" + std::string(CUtils::Trim(ExceptionExt::StackTrim(error))));
}

}  // namespace

bool ValidateObject(const Ref<Object>& data, const StreamFactory& factory, std::string& xml,
                    std::string& retxml) {
    try {
        xml = ObjectToXmlString(data);
        const bool isMessage = TypeOf<IO::ISerializable>().IsAssignableFrom(data->GetType());
        IO::AutoMemoryStream stream(factory);
        stream.Output().PutObj(isMessage ? IO::CloneUtils::Clone(factory, data) : data);
        stream.Flip();
        retxml = ObjectToXmlString(stream.Input().GetObjAny());
        return xml == retxml;
    } catch (const std::exception& error) {
        xml = retxml = ReportOf(error);
        Log::Console::Write(xml);
        throw;
    }
}

bool ValidateExternalizable(const Ref<Object>& data, const StreamFactory& factory, std::string& xml,
                            std::string& retxml) {
    try {
        xml = ObjectToXmlString(data);
        IO::AutoMemoryStream stream(factory);
        stream.Output().PutExt(data);
        stream.Flip();
        retxml = ObjectToXmlString(stream.Input().GetExtAny());
        return xml == retxml;
    } catch (const std::exception& error) {
        xml = retxml = ReportOf(error);
        return false;
    }
}

}  // namespace Varnis::XmlUtil

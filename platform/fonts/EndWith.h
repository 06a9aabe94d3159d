#pragma once

namespace Fonts {

// A deleter for objects of C libraries: std::unique_ptr<hb_blob_t, EndWith<hb_blob_destroy>>.
template <auto End>
struct EndWith {
    template <class T>
    void operator()(T* ended) const {
        End(ended);
    }
};

}  // namespace Fonts

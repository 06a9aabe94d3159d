// What ASIO_SEPARATE_COMPILATION leaves out of Asio's headers.
#include <asio/impl/src.hpp>
#include <asio/ssl/impl/src.hpp>

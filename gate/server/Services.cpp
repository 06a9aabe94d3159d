#include "gate/server/Services.h"

namespace Gate::Server {

void AddRoleServices(Services& services);

void AddAllServices(Services& services) {
    AddRoleServices(services);
}

}  // namespace Gate::Server

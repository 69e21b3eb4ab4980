using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;

namespace Tesmira.LocalServers;

/// <summary>Where the servers listen, known once they run. Addresses in responses begin with this, never with the host name in a request.</summary>
internal sealed class ServerAddress(IServer server)
{
    /// <summary>Such as "http://127.0.0.1:5000/".</summary>
    public string Http => field ??= server.Features.Get<IServerAddressesFeature>()!.Addresses.First() + "/";

    /// <summary>Such as "ws://127.0.0.1:5000/".</summary>
    public string Socket => "ws" + Http["http".Length..];
}

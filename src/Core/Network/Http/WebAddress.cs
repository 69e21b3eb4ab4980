using System.Diagnostics.CodeAnalysis;

namespace Tesmira.Core;

/// <summary>Addresses that come from servers or content. Whatever is not http or https could reach files or start programs.</summary>
public static class WebAddress
{
    public static bool TryRead(string? text, [NotNullWhen(true)] out Uri? address) =>
        Uri.TryCreate(text, UriKind.Absolute, out address) && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    /// <summary>Reads the address of a websocket. An unencrypted one is only accepted for servers on this machine.</summary>
    public static bool TryReadSocket(string? text, [NotNullWhen(true)] out Uri? address) =>
        Uri.TryCreate(text, UriKind.Absolute, out address)
        && (address.Scheme == Uri.UriSchemeWss || (address.Scheme == Uri.UriSchemeWs && address.IsLoopback));
}

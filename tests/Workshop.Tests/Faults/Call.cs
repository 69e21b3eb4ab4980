using System.Text.RegularExpressions;

namespace Tesmira.Workshop;

/// <summary>A kind of request that the program makes, as "POST /live/start" or "GET /images/*.png".</summary>
internal readonly partial record struct Call(string Name)
{
    private const string Socket = "SOCKET ";

    /// <summary>The part of the address that all requests of this kind share: what follows the last name, else what precedes the first.</summary>
    public string Path => Name[(Name.IndexOf(' ') + 1)..].Split('*') is [.., ['/', _, ..] end] ? end : Name[(Name.IndexOf(' ') + 1)..].Split('*')[0];

    public bool IsSocket => Name.StartsWith(Socket, StringComparison.Ordinal);

    /// <summary>Requests that differ only by a number, a name or a picture are of one kind.</summary>
    public static Call Of(string request) => new(Names().Replace(request, "*"));

    [GeneratedRegex(@"(?<=/)[^/]*\d\d[^/]*(?=/|$)|(?<=/)\d+(?=/|$)|(?<=/)user-\d+.*$|(?<=/)[^/]+(?=\.(png|jpg|zip)$)")]
    private static partial Regex Names();
}

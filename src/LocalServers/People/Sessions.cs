using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>Who is signed in. Nothing of it is written down: whoever takes the port of dead servers is shown tokens that no longer hold.</summary>
internal sealed class Sessions(Users users)
{
    private readonly ConcurrentDictionary<string, (string User, bool IsDebug)> _tokens = [];

    /// <summary>Gives a new token; the user's others go on.</summary>
    public string Begin(User user, bool isDebug)
    {
        var token = RandomNumberGenerator.GetHexString(64, lowercase: true);
        _tokens[token] = (user.Id, isDebug);
        return token;
    }

    /// <summary>Null for a token that this process did not give.</summary>
    public User? UserOf(string token) =>
        _tokens.TryGetValue(token, out var session) && users.Find(session.User) is { } user ? user with { IsDebug = session.IsDebug } : null;
}

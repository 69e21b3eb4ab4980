using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>The session tokens, kept in memory only. A process that takes over the port of crashed servers receives none that are valid.</summary>
internal sealed class Sessions(Users users)
{
    private readonly ConcurrentDictionary<string, (string User, bool IsDebug)> _tokens = [];

    /// <summary>Returns a new token. The user's others stay valid.</summary>
    public string Begin(User user, bool isDebug)
    {
        var token = RandomNumberGenerator.GetHexString(64, lowercase: true);
        _tokens[token] = (user.Id, isDebug);
        return token;
    }

    /// <summary>Null for a token that this process didn't issue.</summary>
    public User? UserOf(string token) =>
        _tokens.TryGetValue(token, out var session) && users.Find(session.User) is { } user ? user with { IsDebug = session.IsDebug } : null;
}

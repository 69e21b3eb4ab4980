namespace Tesmira.Features;

/// <summary>The first frame of a connection to a game server: who connects.</summary>
public sealed record HandShakeSchema(string AuthToken, string UserId, string Env)
{
    /// <summary>Without the token, which must not reach a log.</summary>
    public override string ToString() => $"{UserId} at {Env}";
}

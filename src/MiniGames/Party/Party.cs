using System.Diagnostics.CodeAnalysis;

namespace Tesmira.MiniGames;

/// <summary>A game as seen by a device: its user, the game's owner, who is on stage, and the connection to the others.</summary>
/// <param name="Players">The live's owner, then its guests.</param>
public sealed record Party(
    string Self,
    string Owner,
    ReadOnlyReactiveProperty<IReadOnlyList<string>> Players,
    MultiGameClientService Client,
    MatchManager Match
)
{
    /// <summary>The folder of the texts, templates and sounds that all party games share.</summary>
    public const string SharedFolder = "Party";

    public bool IsOwner => Self == Owner;
    public IReadOnlyList<string> OnStage => Players.CurrentValue;

    /// <summary>On stage, and connected to the game.</summary>
    public bool IsPresent([NotNullWhen(true)] string? pumloId) =>
        pumloId == Owner || (pumloId is not null && OnStage.Contains(pumloId) && Match.GetConnectionStatus(pumloId));
}

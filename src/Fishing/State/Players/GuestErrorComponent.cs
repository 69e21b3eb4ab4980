namespace Tesmira.Fishing;

/// <summary>Marks the icon that shows while a player is disconnected.</summary>
public sealed class GuestErrorComponent : Component
{
    /// <summary>The player's slot on the boat, from 0.</summary>
    [Authored]
    public int PlayerIndex { get; private set; }

    /// <summary>True for an icon at the fishing spot, false for one in the harbour.</summary>
    [Authored]
    public bool IsLocation { get; private set; }
}

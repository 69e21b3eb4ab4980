namespace Tesmira.Features;

/// <summary>What the closet's window shows, for its own parts and for the stage behind it.</summary>
public sealed class ClosetStatus
{
    /// <summary>The category on screen, which also decides where the camera moves; none outside the closet.</summary>
    public ReactiveProperty<PartsSetCategory> DisplayedCategory { get; } = new();
    public ReactiveProperty<bool> IsHsvUiDisplayed { get; } = new();
    public ReactiveProperty<bool> IsSelectAvatarEmoteTableDisplayed { get; } = new();

    /// <summary>Whether a slot of the circle waits for the next emote that is picked.</summary>
    public ReactiveProperty<bool> IsAvatarEmoteIndexFixed { get; } = new();

    /// <summary>Whether the look has changes that are not saved.</summary>
    public ReactiveProperty<bool> IsPartsSetDirty { get; } = new();
    public ReactiveProperty<bool> IsAdjusterUiDisplayed { get; } = new();
}

namespace Tesmira.Features;

/// <summary>Lets a feature decide which avatars are shown. If several are active, hiding has priority over showing.</summary>
public interface IAvatarStateHolder
{
    /// <summary>Whether the feature's answers apply now.</summary>
    bool IsActive { get; }

    /// <summary>Hides the user's own avatar.</summary>
    bool ShouldHideLocalAvatar => false;

    /// <summary>Shows the user's avatar somewhere else.</summary>
    bool IsSelfAvatarShown => false;

    /// <summary>Shows avatars of other users.</summary>
    bool IsOtherAvatarShown => false;

    /// <summary>Stops the face tracker.</summary>
    bool ShouldDisableTracker => false;

    /// <summary>Hides the background and the floor that the avatar wears.</summary>
    bool ShouldHideBackground => false;

    /// <summary>Emits when an answer may have changed, with the reason as a label for diagnostics.</summary>
    Observable<string> OnUpdated { get; }
}

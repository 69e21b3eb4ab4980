namespace Tesmira.Features;

/// <summary>Runs games. When it becomes active, the stage sets the helpers that games may need.</summary>
public interface IMultiGameService : IMultiGameCollabHelper, IMultiGameGiftHelper, IMultiGameAvatarTrackerHelper, IMultiGameAvatarStageHelper
{
    ReadOnlyReactiveProperty<bool> IsActive { get; }
}

// A game's manager implements those of the interfaces below that it needs. The helpers are set before it starts.

public interface IMultiGameCollabHelper
{
    void SetCollabHelper(CollabHelper collabHelper);
}

/// <summary>A game in rounds, which nobody new can join in the middle.</summary>
public interface IMultiGameRounds
{
    /// <summary>Whether the user can only come on stage after this round. Players who have left can come back at any time.</summary>
    bool MustWait(string pumloId);
}

public interface IMultiGameGiftHelper
{
    void SetGiftManager(GiftManager giftManager);
}

public interface IMultiGameAvatarTrackerHelper
{
    void SetAvatarTracker(AvatarTracker avatarTracker);
}

public interface IMultiGameAvatarStageHelper
{
    void SetAvatarStageController(AvatarStageController avatarStageController);
}

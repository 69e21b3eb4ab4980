namespace Tesmira.Features;

/// <summary>Runs games. When it becomes active, the stage sets the helpers that games may need.</summary>
public interface IMultiGameService : IMultiGameCollabHelper, IMultiGameGiftHelper, IMultiGameAvatarTrackerHelper, IMultiGameAvatarStageHelper
{
    ReadOnlyReactiveProperty<bool> IsActive { get; }
}

// A game's manager implements the interfaces below for the helpers that it needs. The helpers are set before it starts.

public interface IMultiGameCollabHelper
{
    void SetCollabHelper(CollabHelper collabHelper);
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

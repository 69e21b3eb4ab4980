namespace Tesmira.Features;

/// <summary>Holds the stage's collab helper, and tells it which users are on stage in the live.</summary>
public sealed class CollabHelperService(LiveService liveService, MultiGameService multiGameService)
{
    /// <summary>Null until the stage has loaded.</summary>
    public CollabHelper? CollabHelper { get; private set; }

    /// <summary>A game that takes the stage over switches this off while it runs.</summary>
    public ReactiveProperty<bool> IsActive { get; } = new(true);

    public void SetCollabHelper(CollabHelper collabHelper) => CollabHelper = collabHelper;

    public void UpdateCollabStatus()
    {
        if (!IsActive.Value)
            return;
        if (liveService.IsOnAir && (liveService.CollabAvailable.Value || multiGameService.IsActive.CurrentValue))
            CollabHelper?.Update(liveService.MediaOwnerPumloId.Value ?? "", liveService.CollabUsers);
        else
            CollabHelper?.Clear(liveService.IsOnAir);
    }
}

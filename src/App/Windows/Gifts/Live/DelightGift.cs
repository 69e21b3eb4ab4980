namespace Tesmira.Features;

/// <summary>A costly gift: everybody on stage rejoices, on every device.</summary>
public sealed class DelightGift : GiftBehaviour
{
    /// <summary>Viewers who join later see an older gift appear, and a calm stage.</summary>
    private const float MaxSecondsLate = 10;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    protected override bool SetUp()
    {
        var isNew = Gift.SyncData.LifeTime < 0 || Gift.SyncData.LifeTime > Gift.LifeTime - MaxSecondsLate;
        if (!isNew)
            return true;
        var manager = _giftManagerService.GiftManager!;
        manager.UpdateTargetAvatarList();
        foreach (var avatar in manager.TargetAvatarList.Values)
            OpeningEmote.PlayOnAsync(avatar.Require<AvatarModerator>(), Gestures.Hooray, Lifetime).Forget();
        return true;
    }
}

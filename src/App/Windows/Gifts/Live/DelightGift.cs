namespace Tesmira.Features;

/// <summary>A costly gift: whoever gets it rejoices, on every device.</summary>
public sealed class DelightGift : GiftBehaviour
{
    /// <summary>Viewers who join later see an older gift appear, and a calm host.</summary>
    private const float MaxSecondsLate = 10;

    protected override bool SetUp()
    {
        var isNew = Gift.SyncData.LifeTime < 0 || Gift.SyncData.LifeTime > Gift.LifeTime - MaxSecondsLate;
        if (isNew && Gift.Target != null)
            OpeningEmote.PlayOnAsync(Gift.Target, Gestures.Hooray, Lifetime).Forget();
        return true;
    }
}

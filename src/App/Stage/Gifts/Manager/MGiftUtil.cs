namespace Tesmira.Features;

/// <summary>Gift lists that the program makes itself.</summary>
public static class MGiftUtil
{
    public static List<MGift> GachaEffectMGiftList() =>
        [new(GiftMotion.GachaResultGiftId, new("GachaBall_Performance"), ConsumptionType.Coin, MobileGiftType.FrontFall, 600, 1, 0, "")];

    /// <summary>The gifts of the list whose templates exist.</summary>
    public static List<MGift> CreateDummyMGiftList(IEnumerable<MGift> giftMasterList) =>
        [.. giftMasterList.Where(gift => MyResources.CheckGift(gift.Id))];

    /// <summary>Fills the stage with one gift after the other.</summary>
    public static async Task SpawnDummyGift(GiftManager? manager, IEnumerable<MGift> list, CancellationToken stop = default)
    {
        if (manager == null)
            return;
        var token = manager.GetGiftManagerSpawnCancelToken();
        foreach (var gift in list)
        {
            for (var i = 0; i < gift.MobileMaxExists; i++)
            {
                stop.ThrowIfCancellationRequested();
                manager.Spawn(GiftMotion.DebugGiftCreate(gift), waitOnlyLoadGift: false, token).Forget();
                await App.Frame.Delay(0.5f, token);
            }
            await App.Frame.Delay(3, token);
        }
    }
}

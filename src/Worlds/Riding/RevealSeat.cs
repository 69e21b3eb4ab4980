namespace Tesmira.Worlds;

/// <summary>
/// The reveal of a draw shows the avatar without the world around it, so it leaves its seat as soon as that has gone, and takes it again afterwards.
/// </summary>
public sealed class RevealSeat(WorldRidableItemManager items, LiveGifts liveGifts, UIManager uiManager)
{
    public void Follow(WorldPlayer player)
    {
        WorldRidableItem? seat = null;
        App.Frame.Watch(() => liveGifts.IsRevealing && uiManager.IsAvailableGachaCanvas)
            .Subscribe(isRevealing =>
            {
                if (isRevealing)
                {
                    seat = player.RidableItem;
                    items.RequestGetOff(immediate: true);
                }
                else if (seat != null && seat.IsLocking.CurrentValue)
                    items.NotifySeatLost(seat);
                else if (seat != null)
                    items.RequestRide(seat);
            })
            .AddTo(player);
    }
}

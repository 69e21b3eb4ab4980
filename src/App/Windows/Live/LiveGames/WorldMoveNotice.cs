namespace Tesmira.Features;

/// <summary>Tells guests and viewers why they are suddenly elsewhere: the live's owner has gone to a world, or has left one.</summary>
public sealed class WorldMoveNotice(LiveService liveService, AppDataHolder appDataHolder, IDeviceUtil deviceUtil)
{
    public void Initialize(CancellationToken cancel) =>
        liveService.PlayingLiveGame.Pairwise().Subscribe(games => Follow(games.Previous, games.Current)).RegisterTo(cancel);

    private void Follow(LiveGame? before, LiveGame? now)
    {
        // Whoever has just joined the live, where it is null before, knows why they are here.
        if (before is not null && IsSharedWorld(now))
            Tell(Label.LiveWorldHostTookYou, now!);
        else if (IsSharedWorld(before))
            Tell(Label.LiveWorldHostLeft, before!);
    }

    private static bool IsSharedWorld(LiveGame? game) => game is { IsWorld: true } && game.ServiceName != RoomService.ServiceName;

    private void Tell(string label, LiveGame world)
    {
        if (liveService.OnAirMedia is { } media && media.OwnerPumloId != appDataHolder.PumloId)
            deviceUtil.ShowToast(Localizer.GetFormattedString(label, media.OwnerStreamer.Nickname, world.Name), ToastStyle.pink);
    }
}

namespace Tesmira.Features;

/// <summary>
/// Tells guests and viewers why they are suddenly elsewhere: the live's owner has gone to a world, or has left one. The owner reads that the chosen world
/// is on its way, because the studio is shown until it has loaded.
/// </summary>
public sealed class WorldMoveNotice(LiveService liveService, AppDataHolder appDataHolder, IDeviceUtil deviceUtil)
{
    public void Initialize(CancellationToken cancel) =>
        liveService
            .PlayingLiveGame.Pairwise()
            // Whoever goes from one world to the next only reads where they are now.
            .Select(static games =>
                LiveGame.IsEmpty(games.Current) ? Observable.Timer(LiveService.TimeBetweenGames).Select(_ => games) : Observable.Return(games)
            )
            .Switch()
            .Subscribe(games => Follow(games.Previous, games.Current))
            .RegisterTo(cancel);

    private void Follow(LiveGame? before, LiveGame? now)
    {
        if (liveService.OnAirMedia?.OwnerPumloId == appDataHolder.PumloId)
        {
            if (IsSharedWorld(now))
                deviceUtil.ShowToast(Localizer.GetFormattedString(Label.LiveWorldOnTheWay, now!.Name), ToastStyle.pink);
            return;
        }
        // Whoever has just joined the live, where it is null before, knows why they are here.
        if (before is not null && IsSharedWorld(now))
            Tell(Label.LiveWorldHostTookYou, now!);
        else if (IsSharedWorld(before))
            Tell(Label.LiveWorldHostLeft, before!);
    }

    private static bool IsSharedWorld(LiveGame? game) => game is { IsWorld: true } && game.ServiceName != RoomService.ServiceName;

    private void Tell(string label, LiveGame world)
    {
        if (liveService.OnAirMedia is { } media)
            deviceUtil.ShowToast(Localizer.GetFormattedString(label, media.OwnerStreamer.Nickname, world.Name), ToastStyle.pink);
    }
}

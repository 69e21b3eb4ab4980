/*
 * Prepares both draw presenters and sends taps from the overlay and the room through OpenAsync,
 * which awaits a one-time notice before it opens a menu. The window's token ends the subscription
 * and is also passed to the notice.
 */
namespace Tesmira.Features;

/// <summary>Lets the owner of a live draw on air: furniture in the room, clothes anywhere else.</summary>
public sealed class LiveGachaEntry(
    LiveGachaPresenter liveGachaPresenter,
    LiveFurnitureGachaPresenter liveFurnitureGachaPresenter,
    RoomService roomService,
    Preference preference,
    DialogFactory dialogFactory,
    EventLogger eventLogger
)
{
    public void Initialize(
        GachaView gacha,
        FurnitureGachaView furnitureGacha,
        LiveControlUiToolKitLayerView controls,
        CancellationToken windowLifetime
    )
    {
        liveGachaPresenter.Initialize(gacha, windowLifetime);
        liveFurnitureGachaPresenter.Initialize(furnitureGacha, windowLifetime);
        controls
            .OnGachaButtonTapped.Merge(roomService.OnRoomGachaButtonTapped.Do(_ => eventLogger.Log(EventLogs.GachaList)))
            .Subscribe(_ => OpenAsync(windowLifetime).Forget())
            .RegisterTo(windowLifetime);
    }

    /// <summary>The first time, a notice tells the owner that viewers see the draw.</summary>
    private async Task OpenAsync(CancellationToken windowLifetime)
    {
        if (!preference.GetBool(PreferenceKey.IsShowedLiveGachaAttention))
        {
            // Stored before the wait, so the notice counts as seen even if it returns false: that
            // tap opens nothing, and the next one goes straight to a menu.
            preference.SetBool(PreferenceKey.IsShowedLiveGachaAttention, true);
            if (!await dialogFactory.NotifyAsync(Localizer.GetString(Label.LiveGachaFirstNotice), windowLifetime))
                return;
        }

        // Checked after the notice, since the room may have started or ended while it was open.
        if (roomService.IsRunningInLive.CurrentValue)
            liveFurnitureGachaPresenter.OpenAndSetupGachaMenu();
        else
            liveGachaPresenter.OpenAndSetupGachaMenu();
    }
}

/*
 * Prepares both draw presenters and joins the overlay's button and the room's into one stream that
 * ends with the window. A tap passes Open, which puts a one-time notice, remembered as a
 * preference, before the choice between the two menus.
 */
namespace Tesmira.Features;

/// <summary>Lets the owner of a live draw on air: furniture in the room, clothes anywhere else.</summary>
public sealed class LiveDraws(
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
        // Do sits inside the argument of Merge, so only taps on the room's button are logged here.
        controls
            .OnGachaButtonTapped.Merge(roomService.OnRoomGachaButtonTapped.Do(_ => eventLogger.Log(EventLogs.GachaList)))
            .Subscribe(_ => Open())
            .RegisterTo(windowLifetime);
    }

    /// <summary>The first time, the owner hears that viewers see the draw.</summary>
    private void Open()
    {
        if (preference.GetBool(PreferenceKey.IsShowedLiveGachaAttention))
            OpenAvatarOrFurnitureGacha();
        else
            dialogFactory.MakeNoticeDialog().ShowDialog(Localizer.GetString(Label.LiveGachaFirstNotice), endCallback: OpenAvatarOrFurnitureGacha);
        preference.SetBool(PreferenceKey.IsShowedLiveGachaAttention, true);
    }

    /// <summary>
    /// The first time, this runs as the notice's end callback, so the room is checked when the
    /// notice ends, not when the button is tapped.
    /// </summary>
    private void OpenAvatarOrFurnitureGacha()
    {
        if (roomService.IsRunningInLive.CurrentValue)
            liveFurnitureGachaPresenter.OpenAndSetupGachaMenu();
        else
            liveGachaPresenter.OpenAndSetupGachaMenu();
    }
}

/*
 * Prepares the clothes draw, offers its button and handles the taps: ShowGacha puts a one-time
 * notice, remembered as a preference, before the choice of menu.
 */
namespace Tesmira.Features;

// Drawing on air.
public sealed partial class LiveRootPresenter
{
    [Authored]
    private readonly GachaView _gachaView;

    [Inject]
    private readonly LiveGachaPresenter _liveGachaPresenter;

    [Inject]
    private readonly IPreference _gachaPreference;

    [Inject]
    private readonly DialogFactory _gachaDialogs;

    private void InitializeGacha()
    {
        _liveGachaPresenter.Initialize(_gachaView, Lifetime);
        // Follows the presenter's Initialize, so that the button is offered once the view is set.
        _controls.SetActiveGachaButton(true);
        _controls.OnGachaButtonTapped.Subscribe(_ => ShowGacha()).AddTo(this);
    }

    /// <summary>The first time, the owner hears that viewers see the draw.</summary>
    private void ShowGacha()
    {
        if (_gachaPreference.GetBool(PreferenceKey.IsShowedLiveGachaAttention))
            OpenAvatarOrFurnitureGacha();
        else
            _gachaDialogs.MakeNoticeDialog().ShowDialog(Localizer.GetString(Label.LiveGachaFirstNotice), endCallback: OpenAvatarOrFurnitureGacha);
        _gachaPreference.SetBool(PreferenceKey.IsShowedLiveGachaAttention, true);
    }

    /// <summary>
    /// Runs at once or as the notice's end callback, so the room's state counts at the moment the
    /// menu opens.
    /// </summary>
    private void OpenAvatarOrFurnitureGacha()
    {
        if (_roomService.IsRunningInLive.CurrentValue)
            _liveFurnitureGachaPresenter.OpenAndSetupGachaMenu();
        else
            _liveGachaPresenter.OpenAndSetupGachaMenu();
    }
}

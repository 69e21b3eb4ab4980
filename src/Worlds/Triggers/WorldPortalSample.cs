/*
 * Looks up the target world at the start, and until that is done entering has no effect.
 * Afterwards the owner gets a question, and a yes starts the switch; any other user gets a toast
 * on their own device. The input lock of the player spans both the question and the switch, and
 * doubles as the mark that a question is already open.
 */
namespace Tesmira.Worlds;

/// <summary>When the owner walks in, asks them whether to take the live to another world. Others read that the owner decides.</summary>
public sealed class WorldPortalSample : WorldTriggerItemBase
{
    [Authored]
    private readonly string _targetServiceName = "";

    [Authored]
    private readonly TextureImage? _targetWorldIcon;

    [Inject]
    private readonly WorldSwitcher _worldSwitcher;

    [Inject]
    private readonly WorldGameLookup _lookup;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Inject]
    private readonly WorldAvatarManager _avatars;

    private LiveGameForPrepare? _targetLiveGame;

    protected override void OnStart() => SetupAsync().Forget();

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        // Avatars of other members can enter too, but only the device whose own avatar it is
        // reacts. A locked player is skipped, so entering again can't open a second dialog.
        if (!player.IsMyAvatar || player.IsLockInput.Value || _targetLiveGame is null)
            return;
        if (player.Is(ActiveTarget.Owner))
        {
            AskAsync(player, _targetLiveGame).Forget();
            return;
        }
        // Whoever a tap has led here stays before the glass.
        player.GetFeature<WorldTapWalk>()?.Stop();
        _deviceUtil.ShowToast(Localizer.GetFormattedString(Label.WorldPortalHostDecides, _targetLiveGame.Name), ToastStyle.pink);
    }

    private async Task SetupAsync()
    {
        _targetWorldIcon.Show(null);
        // Assigned before the icon is loaded, so the portal already works during that time, and
        // also if the loading fails.
        _targetLiveGame = await _lookup.FindAsync(_targetServiceName, Lifetime);
        if (_targetWorldIcon != null)
            _targetWorldIcon.Show(await _lookup.LoadIconAsync(_targetLiveGame, Lifetime));
    }

    private async Task AskAsync(WorldPlayer player, LiveGameForPrepare target)
    {
        // Set before the first await, so there is no gap in which another entry could ask again.
        player.IsLockInput.Value = true;
        try
        {
            // The switch isn't cancelled with this world, which it ends.
            if (await ConfirmAsync(Localizer.GetFormattedString(Label.WorldPortalConfirm, target.Name)))
                await _worldSwitcher.SwitchWorldAsync(target, CancellationToken.None);
        }
        finally
        {
            // Reached after a no, a cancelled dialog and a failed switch as well, so the player
            // can't stay locked.
            player.IsLockInput.Value = false;
        }
    }

    private Task<bool> ConfirmAsync(string question)
    {
        // With a single avatar there is nobody to take along, so the question goes without the
        // text about companions.
        if (_avatars.EnumerateAvatars().Count == 1)
            return _dialogFactory.ConfirmAsync(question, Label.CommonOk, Label.CommonCancel, Lifetime, ButtonHighlight.Right);
        var companions = Localizer.GetString(Label.WorldPortalAllCome);
        return _dialogFactory.ConfirmAsync(question, companions, Label.CommonOk, Label.CommonCancel, Lifetime, ButtonHighlight.Right);
    }
}

/*
 * Opens and closes the panel and passes taps on its motions to the avatar. Initialize ties the
 * panel to a shared value, so Show and Hide run on what SynchronizedEnable emits as well as on
 * direct calls. OnStart wires the close button, the background and the motion buttons, which end
 * in Close with its sound. A VodoEmotionButton starts its animation first and then calls back to
 * close the panel.
 */
namespace Tesmira.Fishing;

/// <summary>A panel of motions for the user's avatar. Viewers see the owner's panel open and close.</summary>
public sealed class VodoEmotionView : Component
{
    [Authored]
    private readonly List<VodoEmotionButton> _vodoEmotionButtons = [];

    [Authored]
    private readonly GameButton _closeButton;

    [Authored]
    private readonly GameButton _backGround;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly SoundManager _soundManager;

    public Action CloseButtonAction => () => Close(VodoSoundNames.SeButtonClose01);

    public void Initialize()
    {
        var shared = Owner.Require<SynchronizedEnable>();
        // Subscribed before the role is set, so that a value emitted by that call isn't missed.
        shared.EnableSynchronizedValueObservable.Subscribe(isOpen => (isOpen ? Show() : Hide()).Forget()).AddTo(this);
        shared.SetEnableBehaviour(_playerManager.GetGameRole());
    }

    public Task Show()
    {
        Owner.Active = true;
        return Owner.Require<UIScaleAnimation>().Show(0.2f, Ease.InOutSine);
    }

    public Task Hide()
    {
        // HideRightMenu calls this whether or not the panel is open, so a closed or destroyed
        // panel returns at once, without an animation.
        if (!Alive || !Owner.Active)
            return Task.CompletedTask;
        Owner.Active = false;
        return Owner.Require<UIScaleAnimation>().Hide(0.1f, Ease.OutSine);
    }

    protected override void OnStart()
    {
        _closeButton.Taps().Merge(_backGround.Taps(_playerManager.IsPlayer)).Subscribe(_ => CloseButtonAction()).AddTo(this);
        foreach (var button in _vodoEmotionButtons)
            button.SetEmotionButton(
                _playerManager.GetSelfVodoPlayerPumloId(),
                _playerManager.IsPlayer,
                _playerAvatars.GetAvatarOriginal,
                () => Close(VodoSoundNames.SeButtonSelect01)
            );
    }

    private void Close(string sound)
    {
        _soundManager.PlaySE(sound);
        Hide().Forget();
    }
}

public sealed class VodoEmotionButton : Component
{
    [Inject]
    private readonly VodoAvatarController _avatars;

    /// <summary>
    /// Assigning a new subscription disposes the earlier one, so calling SetEmotionButton again
    /// doesn't make one tap play twice.
    /// </summary>
    private readonly SerialDisposable _taps = new();

    [Authored]
    public string AnimationNameTypeF { get; private set; } = "";

    [Authored]
    public string AnimationNameTypeM { get; private set; } = "";

    /// <summary>
    /// Any original other than M001 gets the F name.
    /// </summary>
    public string GetAnimationName(Original original) => original == Original.M001 ? AnimationNameTypeM : AnimationNameTypeF;

    public void SetEmotionButton(string pumloId, bool isPlayer, Func<string, Original> getOriginal, Action callback) =>
        _taps.Disposable = Owner
            .Require<GameButton>()
            .Taps(isPlayer)
            .Subscribe(_ =>
            {
                // The original is looked up at the tap, not at setup, so the name fits the avatar
                // of that moment.
                _avatars.PlayAnimation(pumloId, GetAnimationName(getOriginal(pumloId)), forcePlay: true, isShare: true);
                callback();
            });
}

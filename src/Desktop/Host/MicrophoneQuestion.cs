namespace Tesmira.Desktop;

/// <summary>Asks the user whether lives may hear them, until they say yes.</summary>
internal sealed class MicrophoneQuestion : Component
{
    [Authored]
    private readonly SceneObject _question;

    [Authored]
    private readonly Button _allowButton;

    [Authored]
    private readonly Button _laterButton;

    public void Ask() => _question.Require<FadeInAnimation>().StartAnimation(0.4f);

    protected override void OnStart()
    {
        _allowButton.Clicked.Subscribe(_ => AnswerAsync(true).Forget()).AddTo(this);
        _laterButton.Clicked.Subscribe(_ => AnswerAsync(false).Forget()).AddTo(this);
        BackKeyHelper.SubscribeForDialog(_laterButton, () => AnswerAsync(false).Forget());
    }

    /// <summary>The question lies over the window until the key that answered it has been heard by everybody.</summary>
    private async Task AnswerAsync(bool isAllowed)
    {
        await App.Frame.Next(Lifetime);
        _question.Active = false;
        HostApp.Current.Keep(settings => settings.MayListen = isAllowed);
        RawNativeMessageReceiver.Instance!.OnPermissionResult(isAllowed ? "recordAudio 1" : "recordAudio 0");
    }
}

namespace Tesmira.Features;

/// <summary>The shutter button of the profile photo: it flashes first, and then reports the press.</summary>
public sealed class TakePhotoView : Component
{
    private const float FlashSeconds = 0.15f;

    private readonly Subject<Unit> _pressed = new();

    [Authored]
    private readonly Button _shutterButton;

    [Authored]
    private readonly SceneObject _flash;

    [Inject]
    private readonly EventTrackerTutorial _tutorialEvents;

    public Observable<Unit> OnClickTakePhotoButton => _pressed;

    protected override void OnStart() => _shutterButton.Clicked.Where(_ => !_flash.Active).Subscribe(_ => FlushCameraAsync().Forget()).AddTo(this);

    private async Task FlushCameraAsync()
    {
        _tutorialEvents.TakePicture();
        await _flash.Require<FadeInAnimation>().StartAnimationAsync(FlashSeconds, cancellationToken: Lifetime);
        await _flash.Require<FadeOutAnimation>().StartAnimationAsync(FlashSeconds, cancellationToken: Lifetime);
        _flash.Active = false;
        // Drawing the photo may take a while, during which the screen would stay white.
        await App.Frame.Next(Lifetime);
        _pressed.OnNext(Unit.Default);
    }
}

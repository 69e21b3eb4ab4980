namespace Tesmira.Features;

/// <summary>Hides the stage until the user's avatar is there, and then starts its greeting.</summary>
public sealed class AvatarCurtain : Component
{
    /// <summary>The first frames with an avatar take long, while its textures reach the graphics card; the curtain hides that.</summary>
    private const int HiddenFrames = 3;

    /// <summary>How long loading may take in each frame meanwhile. The waiting indicator needs no more than thirty frames a second.</summary>
    private const float LoadingBudgetSeconds = 0.03f;

    private readonly SerialDisposable _hiddenStage = new();

    [Authored]
    private readonly SceneObject _waiting;

    /// <summary>Becomes active when the curtain rises.</summary>
    [Authored]
    private readonly SceneObject _greeting;

    [Inject]
    private readonly AvatarService _avatarService;

    protected override void OnStart()
    {
        if (_avatarService.LocalAvatarOnceConstructed.Value)
        {
            Owner.Destroy();
            return;
        }
        _avatarService.LocalAvatarOnceConstructed.Where(static isThere => isThere).Take(1).Subscribe(_ => RiseAsync().Forget()).AddTo(this);
        SetStageDrawn(false);
    }

    protected override void OnDestroy() => SetStageDrawn(true);

    /// <summary>Switches drawing of the stage on or off. Without it the avatar loads sooner.</summary>
    private void SetStageDrawn(bool isDrawn)
    {
        App.Frame.BudgetSeconds = isDrawn ? Frame.DefaultBudgetSeconds : LoadingBudgetSeconds;
        _hiddenStage.Disposable = isDrawn ? null : App.Scene.MainCamera?.Hide(uint.MaxValue);
    }

    private async Task RiseAsync()
    {
        SetStageDrawn(true);
        _waiting.Active = false;
        for (var i = 0; i < HiddenFrames; i++)
            await App.Frame.Next(Lifetime);
        _greeting.Active = true;
        await Owner.Require<FadeOutAnimation>().StartAnimationAsync(0.4f);
        Owner.Destroy();
    }
}

/*
 * Show and Hide both go through Move, which records the wanted state, starts the slide if the
 * object has one or else the scale, and fades alongside. Touches are taken only after showing
 * ends, but refused as soon as hiding begins. Since a call can be overtaken while it waits, each
 * checks the state again before it touches the blur.
 */
namespace Tesmira.Fishing;

/// <summary>A panel outside the modal stack. It fades while it slides or scales, and blurs the scene while it is there.</summary>
[Needs(typeof(CanvasGroup))]
public sealed class FloatingPanel : Component
{
    [Inject]
    private readonly VodoUserConfig _config;

    [Authored]
    private readonly float _duration = 0.5f;

    private Task _move = Task.CompletedTask;
    /// <summary>
    /// The state last asked for, set before its animation ends.
    /// </summary>
    private bool _isShown;

    public CanvasGroup Group => Owner.Require<CanvasGroup>();

    public async Task Show()
    {
        await Move(true);
        if (!_isShown)
            return;
        VodoCameraEffectUtility.SetCameraEffect(_config.AllowsBlur);
        Group.TakesTouches = true;
    }

    /// <param name="isBlurDisable">False leaves the blur to the view that follows.</param>
    public async Task Hide(bool isBlurDisable = true)
    {
        Group.TakesTouches = false;
        await Move(false);
        if (!_isShown)
            VodoCameraEffectUtility.SetCameraEffect(!isBlurDisable && _config.AllowsBlur);
    }

    private Task Move(bool isShown)
    {
        // A repeated request waits for the move already made or under way.
        if (_isShown == isShown)
            return _move;
        _isShown = isShown;
        var alpha = Group.Alpha;
        var motion = (Owner.Get<UISlideAnimation>(), isShown) switch
        {
            ({ } slide, true) => slide.Show(_duration),
            ({ } slide, false) => slide.Hide(_duration),
            (_, true) => Owner.Require<UIScaleAnimation>().Show(_duration),
            _ => Owner.Require<UIScaleAnimation>().Hide(_duration),
        };
        Group.KillTweens();
        // The fade starts from the opacity seen before the motion began, so a reversal midway does
        // not jump.
        Group.Alpha = alpha;
        _move = Task.WhenAll(motion, Group.FadeTo(isShown ? 1 : 0, _duration).With(isShown ? Ease.OutCubic : Ease.InCubic).Finished(Lifetime));
        return _move;
    }
}

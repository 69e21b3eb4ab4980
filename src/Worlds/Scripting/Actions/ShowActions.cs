/*
 * Drives images, animators and sound effects from script values. Each action reads its properties
 * when the chain reaches it and hands the result straight to its authored target. Nothing is
 * watched afterwards: if a variable changes later, the target keeps what it was given until the
 * action runs again.
 */
namespace Tesmira.Worlds;

public sealed class WorldImageSetFillAmountAction : WorldAction
{
    [Authored]
    private readonly Image _targetImage;

    [Authored]
    private readonly WorldFloatProperty _fillAmount = new();

    /// <summary>
    /// The value is passed on as read; no range is applied here.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _targetImage.FillAmount = _fillAmount.GetValue(arguments.VariableContext);
}

public sealed class WorldAnimatorSetFloatAction : WorldAction
{
    [Authored]
    private readonly Animator _animator;

    [Authored]
    private readonly WorldStringProperty _parameterName = new();

    [Authored]
    private readonly WorldFloatProperty _value = new();

    /// <summary>
    /// A null name is replaced, so the animator gets a string in every case.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _animator.Set(_parameterName.GetValue(arguments.VariableContext) ?? "", _value.GetValue(arguments.VariableContext));
}

public sealed class WorldAnimatorSetIntegerAction : WorldAction
{
    [Authored]
    private readonly Animator _animator;

    [Authored]
    private readonly WorldStringProperty _parameterName = new();

    [Authored]
    private readonly WorldIntProperty _value = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _animator.Set(_parameterName.GetValue(arguments.VariableContext) ?? "", _value.GetValue(arguments.VariableContext));
}

public sealed class WorldPlaySoundEffectAction : WorldAction
{
    [Authored]
    private readonly WorldPlaySoundEffect _worldPlaySoundEffect;

    [Authored]
    private readonly WorldBoolProperty _play = new();

    /// <summary>
    /// One action serves for both starting and stopping, so a script can drive it from a single
    /// bool variable.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (_play.GetValue(arguments.VariableContext))
            _worldPlaySoundEffect.Play();
        else
            _worldPlaySoundEffect.Stop();
    }
}

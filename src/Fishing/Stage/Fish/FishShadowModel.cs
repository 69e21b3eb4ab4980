namespace Tesmira.Fishing;

/// <summary>The parts of a shadow's template.</summary>
public sealed class FishShadowModel : Component
{
    /// <summary>The mouth. A fish bites when this reaches a float, which then follows it.</summary>
    [Authored]
    public SceneObject EatPoint { get; private set; }

    [Authored]
    public SceneObject Scaler { get; private set; }

    [Authored]
    public Animator Animator { get; private set; }

    [Authored]
    public SceneObject BossEfx { get; private set; }

    [Authored]
    public SceneObject HighrollEfx { get; private set; }

    /// <summary>Shown in a battle when the fish suits the player's attribute.</summary>
    [Authored]
    public SceneObject AffinityEfx { get; private set; }

    public FishBehaviour FishBehaviour => Owner.Require<FishBehaviour>();
    public FishShadowAnimatorController FishShadowAnimatorController => field ??= new(Animator);
    public FishAnimationEventReceiver FishAnimationEventReceiver => Animator.Owner.Require<FishAnimationEventReceiver>();

    public void SetVisible(bool visible, bool bossEffect, bool highRollerEffect)
    {
        Animator.Owner.Active = visible;
        BossEfx.Active = bossEffect;
        HighrollEfx.Active = highRollerEffect;
    }
}

/// <summary>The motions of a shadow. At most one trigger waits at a time.</summary>
public sealed class FishShadowAnimatorController(Animator animator)
{
    private static readonly NameHash TurnSpeed = "TurnSpeed";

    private readonly (int Left, int Right) _turnLayers = (animator.LayerIndex("LeftTurn"), animator.LayerIndex("RightTurn"));
    private string? _currentTriggerName;

    public void SetSpeed(float speed) => animator.Speed = speed;

    public void Swim() => ResetAndSetTrigger("Swim");

    public void Rampage() => ResetAndSetTrigger("Rampage");

    public void RampageTurnLeft() => ResetAndSetTrigger("Rampage_Left");

    public void RampageTurnRight() => ResetAndSetTrigger("Rampage_Right");

    public void TurnLeft() => ResetAndSetTrigger("TurnLeft");

    public void TurnRight() => ResetAndSetTrigger("TurnRight");

    public void Scape() => ResetAndSetTrigger("Scape");

    public void Bite() => ResetAndSetTrigger("Bite");

    public void ResetAndSetTrigger(string triggerName)
    {
        if (_currentTriggerName is not null)
            animator.ResetTrigger(_currentTriggerName);
        _currentTriggerName = triggerName;
        animator.Trigger(triggerName);
    }

    public void SetLeftRightLayerWeight(float leftWeight, float rightWeight, float speed)
    {
        if (_turnLayers.Left < 0 || _turnLayers.Right < 0)
            return;
        animator.Set(TurnSpeed, speed);
        animator.SetWeight(_turnLayers.Left, leftWeight);
        animator.SetWeight(_turnLayers.Right, rightWeight);
    }
}

/// <summary>Publishes each nibble of a shadow's animation, with the length of its vibration in milliseconds.</summary>
public sealed class FishAnimationEventReceiver : Component
{
    private readonly Subject<int> _bites = new();

    public Observable<int> OnReceiveBiteObservable => _bites;

    [ClipEvent]
    public void BiteVibration(int value) => _bites.OnNext(value);
}

namespace Tesmira.Fishing;

/// <summary>Starts the object's animation at a random point, so that copies do not move in step.</summary>
[Needs(typeof(Animator))]
public sealed class MotionRandom : Component
{
    protected override void OnStart()
    {
        var animator = Owner.Require<Animator>();
        animator.Play(animator.State().Name, 0, Random.Shared.NextSingle());
    }
}

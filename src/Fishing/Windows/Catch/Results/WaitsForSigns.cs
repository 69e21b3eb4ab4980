namespace Tesmira.Fishing;

/// <summary>Holds a friend's board back while the user is called to pull: the call stands at the same place, and a fish doesn't wait.</summary>
[Needs(typeof(Animator))]
[Needs(typeof(CanvasGroup))]
public sealed class WaitsForCall : Component
{
    [Inject]
    private readonly EffectManager _effects;

    protected override void OnUpdate()
    {
        var share = _effects.IsCallingToPull ? 0 : 1;
        Owner.Require<Animator>().Speed = share;
        Owner.Require<CanvasGroup>().Alpha = share;
    }
}

namespace Tesmira.Fishing;

/// <summary>Holds a friend's board back while a sign such as "Tap to pull!" stands at the same place: a fish doesn't wait.</summary>
[Needs(typeof(Animator))]
[Needs(typeof(CanvasGroup))]
public sealed class WaitsForSigns : Component
{
    [Inject]
    private readonly EffectManager _effects;

    protected override void OnUpdate()
    {
        var share = _effects.IsSignShown ? 0 : 1;
        Owner.Require<Animator>().Speed = share;
        Owner.Require<CanvasGroup>().Alpha = share;
    }
}

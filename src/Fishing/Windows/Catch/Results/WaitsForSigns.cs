namespace Tesmira.Fishing;

/// <summary>Holds news of friends back while a sign such as "Tap to pull!" stands at the same place: a fish doesn't wait.</summary>
[Needs(typeof(Animator))]
[Needs(typeof(CanvasGroup))]
public sealed class WaitsForSigns : Component
{
    [Inject]
    private readonly EffectManager _effects;

    [Inject]
    private readonly CutSceneController _cutSceneController;

    /// <summary>Whether it also waits for the watched player's catch and new level.</summary>
    [Authored]
    private readonly bool _waitsForCatches;

    // After everything that may show a sign in this frame.
    protected override void OnLate()
    {
        var share = _effects.IsSignShown || (_waitsForCatches && _cutSceneController.IsWaterCovered) ? 0 : 1;
        Owner.Require<Animator>().Speed = share;
        Owner.Require<CanvasGroup>().Alpha = share;
    }
}

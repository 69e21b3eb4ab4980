namespace Tesmira.Features;

/// <summary>On a button that leads to the closet: shows a badge while new items wait there.</summary>
public sealed class ClosetButton : Component
{
    [Authored]
    private readonly SceneObject _closetNewBadge;

    [Inject]
    private readonly ClosetService _closetService;

    protected override void OnStart() =>
        _closetService.PartsSets.Subscribe(_ => _closetNewBadge.Active = _closetService.GetNewAcquiredPartsSets().Count > 0).AddTo(this);
}

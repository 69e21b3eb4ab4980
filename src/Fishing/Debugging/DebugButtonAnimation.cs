namespace Tesmira.Fishing;

/// <summary>Makes buttons of plain images, to try how the game's buttons feel.</summary>
public sealed class DebugButtonAnimation : DebugUIBase
{
    [Authored("Target")]
    private readonly List<Image> _targetImageList = [];

    protected override void OnStart() =>
        _targetImageList.ForEach(image => image.AsButton().Subscribe(_ => QueueMessage("$Click : " + image.Name)).AddTo(this));
}

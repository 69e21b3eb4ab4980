namespace Tesmira.Worlds;

/// <summary>Warps the user to an area of the stage.</summary>
public sealed class WorldWarpPoint : WorldTriggerItemBase
{
    [Authored]
    private readonly WorldWarpController _worldWarpController;

    [Authored]
    private readonly WorldWarpComponent _targetWorldWarpComponent;

    /// <summary>How long the screen stays covered.</summary>
    [Authored]
    private readonly float _warpDelayMilliSeconds = 1000;

    [Authored]
    private readonly ActiveTarget _activeTarget;

    /// <summary>The index of the area to which it leads; -1 for none.</summary>
    public int TargetArea => _worldWarpController.IndexOf(_targetWorldWarpComponent);

    /// <summary>
    /// Takes the user through, wherever they are. Nobody else, nobody for whom the gate is closed, and nobody who is on their way already: who leaves a
    /// cloud for a friend must not be brought back to where they got on.
    /// </summary>
    /// <param name="player">Whoever enters.</param>
    /// <param name="onArrival">Called before the user sees the area.</param>
    public void Enter(WorldPlayer player, Action? onArrival = null)
    {
        if (player.IsMyAvatar && player.Is(_activeTarget) && !_worldWarpController.IsWarping && TargetArea is >= 0 and var index)
            DoWarpAsync(player, index, onArrival).Forget();
    }

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (player.GetFeature<WorldTapWalk>()?.LeadsPast(Owner) != true)
            Enter(player);
    }

    private async Task DoWarpAsync(WorldPlayer player, int index, Action? onArrival)
    {
        player.WarpComponentIndex = index;
        player.IsLockInput.Value = true;
        try
        {
            await _worldWarpController.WarpAsync(index, _warpDelayMilliSeconds / 1000, Lifetime, onArrival);
        }
        finally
        {
            player.IsLockInput.Value = false;
        }
    }
}

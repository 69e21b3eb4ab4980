/*
 * Plays the cut scene in which one boat gives way to another, and keeps the harbour's UI disabled
 * meanwhile. FollowBoatChanges turns each pair of successive boat indexes into a call of
 * OnChangeBoat, which runs the timeline and then enables the new boat. Changes may overlap, so a
 * counter tells which is the latest.
 */
namespace Tesmira.Fishing;

// A change of boats, which all see from the quay.
public sealed partial class MarinaPresenter
{
    [Authored]
    private readonly MarinaTimelineParents _timelines;

    private int _boatChanges;

    /// <summary>The first boat comes from the server, and does not sail in.</summary>
    private void FollowBoatChanges() =>
        _boatManager
            .OnChangeBoatIndex.Pairwise()
            .Where(static boats => boats.Previous != 0)
            .Subscribe(boats => OnChangeBoat(boats.Previous, boats.Current).Forget())
            .AddTo(this);

    /// <summary>A change of boats that comes during another replaces it.</summary>
    private async Task OnChangeBoat(int beforeBoatIndex, int afterBoatIndex)
    {
        // If change 2 starts while 1 is playing, the counter is 2 when 1 ends, so 1 leaves the
        // boat and the UI to 2.
        _boatChanges++;
        var change = _boatChanges;
        if (_ui != null)
            _ui.ForceEnableUI(false);
        try
        {
            await PlayBoatChange(beforeBoatIndex, afterBoatIndex);
        }
        finally
        {
            if (change == _boatChanges && Alive)
            {
                // Runs even if the timeline fails, so the new boat still appears. Before setup is
                // complete the UI stays disabled, as CompleteMarinaSetup enables it.
                _boatManager.EnableBoatByIndex(afterBoatIndex);
                if (_isSetUp)
                    _ui!.ForceEnableUI(true);
            }
        }
    }

    private Task PlayBoatChange(int beforeBoatIndex, int afterBoatIndex)
    {
        var boats = _boatManager.BoatObjects!;
        var timeline = _timelines.BoatChangeTimeline;
        // Stopped before the new bindings are made, because the same timeline may still be playing
        // an earlier change.
        timeline.Stop();
        CutSceneUtility.BindAvatarsToTimeline(timeline, _avatars.GetAllAnimations(_playerManager.GetExistsPlayersPumloIds()));
        CutSceneUtility.BindBoatToTimeline(
            timeline,
            boats.BoatAnimator,
            boats.BoatArray.Nearest(beforeBoatIndex)!,
            boats.BoatArray.Nearest(afterBoatIndex)!
        );
        timeline.Owner.Active = true;
        timeline.Play();
        return App.Frame.Until(() => !timeline.IsPlaying, Lifetime);
    }
}

namespace Tesmira.Features;

/// <summary>Emits when the stage must be updated. Each event comes a frame after its cause, when the live's state is consistent.</summary>
public sealed class LiveEventHelper(LiveService liveService, LivePlayController livePlayController, CollabSyncService collabSyncService)
{
    public Observable<Unit> OnIsClientRenderingChanged => liveService.IsClientRendering.AsUnitObservable().DelayFrame(1);

    public Observable<Unit> OnCollabStatusChanged =>
        Observable
            .Merge(liveService.CollabAvailable, collabSyncService.CollabActive, livePlayController.OnAir)
            .AsUnitObservable()
            .DebouncedByFrame()
            .Merge(OnCollabUsersChanged);

    /// <summary>Emits when the guests, their order, names or icons differ from what this subscriber saw last.</summary>
    public Observable<Unit> OnCollabUsersChanged =>
        Observable.Defer(() =>
        {
            IReadOnlyList<CollabUser> known = [];
            return liveService
                .CollabUsersChanged.DebouncedByFrame()
                .Where(_ => !known.SequenceEqual(liveService.CollabUsers))
                .Do(_ => known = liveService.CollabUsers)
                .AsUnitObservable();
        });
}

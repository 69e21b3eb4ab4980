namespace Tesmira.Features;

/// <summary>Says when the stage must be looked at again. Every notice comes a frame after its cause, when the live's state is whole.</summary>
public sealed class LiveEventHelper(LiveService liveService, LivePlayController livePlayController, CollabSyncService collabSyncService)
{
    public Observable<Unit> OnIsClientRenderingChanged => liveService.IsClientRendering.AsUnitObservable().DelayFrame(1);

    public Observable<Unit> OnCollabStatusChanged =>
        Observable
            .Merge(liveService.CollabAvailable, collabSyncService.CollabActive, livePlayController.OnAir)
            .AsUnitObservable()
            .Settled()
            .Merge(OnCollabUsersChanged);

    /// <summary>When the guests, their order, names or icons are not what this subscriber last heard of.</summary>
    public Observable<Unit> OnCollabUsersChanged =>
        Observable.Defer(() =>
        {
            IReadOnlyList<CollabUser> known = [];
            return liveService
                .CollabUsersChanged.Settled()
                .Where(_ => !known.SequenceEqual(liveService.CollabUsers))
                .Do(_ => known = liveService.CollabUsers)
                .AsUnitObservable();
        });
}

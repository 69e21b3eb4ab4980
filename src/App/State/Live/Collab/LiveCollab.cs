/*
 * Copies the collab part of a live's status into LiveService and starts or stops the socket to
 * match. Init only seeds the guest limit; ChangeCollabStatus does the full update, and
 * UpdateCollabDataAsync fetches a status and feeds it through that same method.
 */
namespace Tesmira.Features;

/// <summary>Applies the guests from a live's status, and keeps the collab socket open while the user shares a stage.</summary>
public sealed class LiveCollab(
    LiveService liveService,
    MediaRepository mediaRepository,
    CollabSyncService collabSyncService,
    AppDataHolder appDataHolder
)
{
    public void Init(Media media)
    {
        liveService.CollabAvailable.Value = media.Collab.GuestsLimit > 0;
        liveService.EditCollabSettingNum.Value = media.Collab.GuestsLimit;
        liveService.CollabSettingNum.Value = media.Collab.GuestsLimit;
    }

    /// <param name="checkRequest">Whether requests to join are announced.</param>
    public void ChangeCollabStatus(Collab collab, bool checkRequest)
    {
        var isAvailable = collab.GuestsLimit > 0;
        // A limit of 0 empties the guest list whatever the status holds, and so leads to
        // StopCollab below. Of entries with the same PumloId the first is kept.
        liveService.CollabUsers = isAvailable ? [.. collab.Guests.DistinctBy(static guest => guest.PumloId)] : [];
        liveService.CollabAvailable.Value = isAvailable;
        liveService.CollabGuestState.Value = collab.CollabGuestState;
        if (checkRequest)
            liveService.SetCollabRequests(isAvailable ? collab.Requests : []);
        var isHost = liveService.MediaOwnerPumloId.Value == appDataHolder.PumloId;
        var isGuest = liveService.IsIncludeInCollabUsers(appDataHolder.PumloId);
        liveService.UpdateMetricsIsCollabGuest(isGuest);
        // An owner without guests, or a user who is neither owner nor guest, ends up in
        // StopCollab.
        if ((isHost || isGuest) && liveService.CollabUsers.Count > 0)
            StartCollab(collab.Websocket.Url, isHost);
        else
            StopCollab();
    }

    public void StartCollab(string publishEndpoint, bool isHost)
    {
        // With an empty address nothing starts, but a running sync is not stopped here either.
        if (!string.IsNullOrEmpty(publishEndpoint))
            collabSyncService.StartSync(publishEndpoint, guestMode: !isHost, shouldRelayToSarnetServer: isHost);
    }

    public void StopCollab() => collabSyncService.Stop();

    /// <summary>Fetches the guests now, without waiting for the poll.</summary>
    public async Task<APIResponse> UpdateCollabDataAsync(CancellationToken cancellationToken)
    {
        var status = await mediaRepository.FetchLiveStatusAsync(liveService.MediaId.Value, cancellationToken);
        // The user may have moved to another live during the await, so a reply for a different
        // MediaId is not applied.
        if (status.Ok && status.Result.Media is var media && media.MediaId == liveService.MediaId.Value)
        {
            ChangeCollabStatus(media.Collab, checkRequest: false);
            liveService.CollabAcceptanceType.Value = media.CollabAcceptanceType;
        }
        return status;
    }
}

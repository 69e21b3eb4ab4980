namespace Tesmira.Features;

/// <summary>The owner's changes to the running live on their way to the server, which may take longer than the settings are open.</summary>
public sealed class LiveEdits(LiveEditFlow liveEditFlow, LiveService liveService, ErrorHandler errorHandler)
{
    private readonly LatestStateSaver<MediaEditPost> _saves = new((edit, cancel) => SendAsync(edit, liveEditFlow, liveService, cancel), errorHandler);

    private MediaEditPost? _newest;

    /// <summary>The changes to this live that the server doesn't have yet; null when it has all, or has refused them.</summary>
    public MediaEditPost? Pending => _newest?.MediaId == liveService.OnAirMedia?.MediaId ? _newest : null;

    /// <summary>Completes when the server has these changes or newer ones, or has refused them.</summary>
    public async Task SaveAsync(MediaEditPost edit)
    {
        _newest = edit;
        await _saves.SaveAsync(edit);
        if (ReferenceEquals(_newest, edit))
            _newest = null;
    }

    private static async Task<APIResponse> SendAsync(MediaEditPost edit, LiveEditFlow flow, LiveService live, CancellationToken cancellationToken)
    {
        if (live.OnAirMedia?.MediaId != edit.MediaId)
            return APIResponse.Success;
        var response = await flow.EditLiveAsync(edit, cancellationToken);
        // Whether the change was saved no longer matters once the live is over.
        if (live.OnAirMedia?.MediaId != edit.MediaId)
            return APIResponse.Success;
        if (response is { Ok: true, Result: var edited })
        {
            live.Title.Value = edited.Title;
            live.LiveTopicId.Value = edited.LiveTopicId;
            live.CollabAvailable.Value = edited.Collab.GuestsLimit > 0;
            live.CollabAcceptanceType.Value = edited.CollabAcceptanceType;
            live.EditCollabSettingNum.Value = edited.Collab.GuestsLimit;
            live.CollabSettingNum.Value = edited.Collab.GuestsLimit;
        }
        return response;
    }
}

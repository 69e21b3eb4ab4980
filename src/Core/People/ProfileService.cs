namespace Tesmira.Core;

/// <summary>The signed-in user's own record, as last received from the server.</summary>
public sealed class ProfileService(StreamerRepository streamerRepository, Preference preference)
{
    private string? _typedNickname;

    /// <summary>What was typed into the profile and has not been saved yet. Null where nothing was typed. The introduction outlasts the program.</summary>
    public (string? Nickname, string? Description) Draft
    {
        get => (_typedNickname, preference.HasKey(PreferenceKey.TypedIntroduction) ? preference.GetString(PreferenceKey.TypedIntroduction) : null);
        set
        {
            _typedNickname = value.Nickname;
            if (value.Description is { } introduction)
                preference.SetString(PreferenceKey.TypedIntroduction, introduction);
            else
                preference.DeleteKey(PreferenceKey.TypedIntroduction);
        }
    }

    public StreamerUser StreamerUser { get; set; } = new();

    public bool HasUnsavedName => (Draft.Nickname ?? StreamerUser.Nickname) != StreamerUser.Nickname;

    /// <summary>Whether something was typed that differs from the saved profile.</summary>
    public bool HasUnsavedDraft => HasUnsavedName || (Draft.Description ?? StreamerUser.Description) != StreamerUser.Description;

    public bool IsRtmpRevealed { get; set; }
    public bool IsUnavailableCollab { get; set; }
    public int InternalType { get; set; }
    public TotalBroadcastStatus TotalBroadcastStatus { get; set; } = new();

    /// <summary>Fetches the profile; after a failure everything stays as it was.</summary>
    public async Task<APIResponse> FetchSelfProfileAsync(CancellationToken cancellationToken)
    {
        var response = await streamerRepository.FetchUserOwnerAsync(cancellationToken);
        if (response.Ok)
            UpdateProfile(response.Result);
        return response;
    }

    public void UpdateProfile(StreamerUserOwnerResponse owner)
    {
        StreamerUser = owner.Streamer;
        TotalBroadcastStatus = owner.TotalBroadcastStatus;
        InternalType = owner.InternalType;
        IsRtmpRevealed = owner.IsRtmpRevealed;
        IsUnavailableCollab = owner.IsUnavailableCollab;
    }
}

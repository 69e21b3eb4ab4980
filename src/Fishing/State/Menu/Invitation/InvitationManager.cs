namespace Tesmira.Fishing;

/// <summary>Invites viewers and friends to the game, as often a day as the server allows.</summary>
public sealed class InvitationManager(PlayerManager playerManager, VodoAPIAdapter apiAdapter, MedalManager medalManager)
{
    private readonly HashSet<string> _invited = [];

    /// <summary>Those whose invitation the server has not answered yet.</summary>
    private readonly HashSet<string> _beingInvited = [];
    private readonly Subject<long> _invitedUser = new();

    /// <summary>On a guest's device <see cref="Published"/> changes only when the owner sends it back, so players read this instead.</summary>
    private readonly ReactiveProperty<int> _remaining = new();

    /// <summary>The number at the start, less the invitations sent since. Counting down from a newer list could count an invitation twice.</summary>
    private int _ownRemaining;
    private CancellationToken _rootToken;

    /// <summary>For a viewer, the owner's.</summary>
    public ReadOnlyReactiveProperty<int> RemainingInvitationNumber => playerManager.IsPlayer ? _remaining : Published.GetReactivePropertyOfHost();

    public int MaxInvitationNumber { get; private set; }

    /// <summary>What the user got for having been invited.</summary>
    public long MedalRewardProvidedByInvited { get; private set; }

    public long MedalRewardWhenInvite { get; private set; }
    public long TotalMedalRewardWhenInviteAll => MedalRewardWhenInvite * MaxInvitationNumber;
    public string RewardMessage => GameLocalizer.GetFormattedString("invitation_message_send_reward", $"{TotalMedalRewardWhenInviteAll:N0}");

    /// <summary>The medals that each invitation has brought.</summary>
    public Observable<long> OnInvitedUser => _invitedUser;

    private SynchronizedValue<int> Published => field ??= Synchronized.Retained<int>("InvitationManager_RemainingInvitationNumber");

    public async Task Initialize(CancellationToken rootToken)
    {
        _rootToken = rootToken;
        if (!playerManager.IsPlayer)
            return;
        _invited.UnionWith((await apiAdapter.GetUserInvitationInvitedList(rootToken)).InvitedUserIdList ?? []);
        var counts = await GetUserInvitationList(InvitationTargetType.Audience, 0, 0, rootToken);
        _ownRemaining = counts.InvitationPossibleCount;
        SetRemainingInvitationNumber(_ownRemaining, isForce: true);
        MaxInvitationNumber = counts.MaxInvitationPossibleCount;
    }

    public void SetMedalRewardProvidedByInvited(long medals) => MedalRewardProvidedByInvited = medals;

    public void SetMedalRewardMedalWhenInvite(long medals) => MedalRewardWhenInvite = medals;

    public bool IsInvitedUser(string? pumloId) => pumloId is not null && _invited.Contains(pumloId);

    /// <summary>Marks the users who have been invited already, so that they can't be invited again.</summary>
    public async Task<UserInvitationListResponse> GetUserInvitationList(InvitationTargetType type, int offset, int count, CancellationToken token)
    {
        var page =
            await apiAdapter.GetUserInvitationList(type, offset, count, token).WaitAsync(_rootToken)
            ?? throw new ArgumentOutOfRangeException(nameof(type));
        foreach (var candidate in page.Candidates(type))
            candidate.IsInvited = IsInvitedUser(candidate.Uid) || _beingInvited.Contains(candidate.Uid!);
        SetRemainingInvitationNumber(page.InvitationPossibleCount, isForce: false);
        return page;
    }

    /// <summary>Null, without a request, for a user who has been invited already, or is being invited.</summary>
    public async Task<UserInvitationSendResponse?> PostUserInvitationSend(string pumloId, InvitationTargetType type)
    {
        if (IsInvitedUser(pumloId) || !_beingInvited.Add(pumloId))
            return null;
        UserInvitationSendResponse response;
        try
        {
            response = await apiAdapter.PostUserInvitationSend(pumloId, type, _rootToken);
        }
        finally
        {
            _beingInvited.Remove(pumloId);
        }
        if (!response.Success)
            return response;
        SetRemainingInvitationNumber(--_ownRemaining, isForce: false);
        _invited.Add(pumloId);
        var reward = medalManager.IsReceivableMedal ? MedalRewardWhenInvite : 0;
        medalManager.Receive(reward);
        _invitedUser.OnNext(reward);
        return response;
    }

    /// <summary>Unless forced, the number only decreases.</summary>
    public void SetRemainingInvitationNumber(int newRemainCount, bool isForce)
    {
        if (isForce || Math.Max(newRemainCount, 0) < _remaining.Value)
        {
            _remaining.Value = newRemainCount;
            Published.SetValue(newRemainCount);
        }
    }
}

internal static class InvitationLists
{
    public static IEnumerable<UserInvitationListData> Candidates(this UserInvitationListResponse page, InvitationTargetType type) =>
        (type == InvitationTargetType.Audience ? page.ViewerList : page.MutualFollowList)?.Where(static entry => entry?.Uid is not null) ?? [];
}

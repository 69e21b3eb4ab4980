using System.Globalization;

namespace Tesmira.Fishing;

/// <summary>The rewards for invited users who came to play.</summary>
public sealed class InvitationRewardManager(PlayerManager playerManager, VodoAPIAdapter apiAdapter)
{
    public InvitationRewardListResponse? InvitationReward { get; private set; }

    /// <summary>The reward that this login has brought, for the harbour to present.</summary>
    public InvitationRewardInfo? InvitationRewardInfo { get; set; }

    public async Task Initialize(CancellationToken token)
    {
        if (playerManager.IsPlayer)
            InvitationReward = await apiAdapter.Quietly.GetInvitationRewardList(token);
    }
}

/// <summary>A gauge of the invitations that counted, with a chest at each reward.</summary>
public sealed class InvitationRewardUIPresenter : Component
{
    [Inject]
    private readonly InvitationRewardManager _invitationRewardManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Authored]
    private readonly TextGraphic _explanationSubText;

    [Authored]
    private readonly TextGraphic _countText;

    [Authored]
    private readonly Image _gauge;

    [Authored]
    private readonly InvitationRewardUIStrongBox _strongBox;

    public async Task OnInitialize()
    {
        await _invitationRewardManager.Initialize(Lifetime);
        _explanationSubText.LocalizeFormatted("common_notes_invitation_medal_receipt_conditions", $"{_medalManager.ReceivableMedalLimit:N0}");
        if (_invitationRewardManager.InvitationReward is not { } track)
            return;
        _countText.Text = $"{track.EstablishedCount}/{track.MaxCount}";
        _gauge.FillAmount = PositionOf(track.EstablishedCount);
        foreach (var reward in track.RewardList ?? [])
            _strongBox.Copy(_strongBox.Owner.Parent).SetValue(reward.IsReceived, reward.NeededCount, PositionOf(reward.NeededCount));

        float PositionOf(int count) => count >= track.MaxCount ? 1 : (float)count / track.MaxCount;
    }
}

public sealed class InvitationRewardUIStrongBox : Component
{
    [Authored]
    private readonly SceneObject _openStrongBox;

    [Authored]
    private readonly SceneObject _closedStrongBox;

    [Authored]
    private readonly TextGraphic _textCount;

    /// <param name="position">Its position on the gauge, from 0 to 1.</param>
    public void SetValue(bool isOpenedBox, int count, float position)
    {
        Owner.Active = true;
        _openStrongBox.Active = isOpenedBox;
        _closedStrongBox.Active = !isOpenedBox;
        _textCount.Text = $"{count:N0}";
        var anchor = Owner.Rect.AnchorMin with { X = position };
        Owner.Rect.AnchorMin = anchor;
        Owner.Rect.AnchorMax = anchor;
    }
}

/// <summary>The message and the image of the timeline that presents an invitation's reward.</summary>
public sealed class InvitationRewardTimeLineView : Component
{
    private const int IndentionLength = 10;

    [Authored]
    private readonly TextGraphic _invitationRewardText;

    [Authored]
    private readonly Image _rewardThumbnail;

    /// <summary>Breaks the line after the tenth character, counting an emoji as one.</summary>
    public static string ModifiedNickName(string? nickName)
    {
        var name = new StringInfo(nickName ?? "");
        return name.LengthInTextElements < IndentionLength
            ? name.String
            : name.String.Insert(name.SubstringByTextElements(0, IndentionLength).Length, "\n");
    }

    public void SetDisplayName(string? nickName) =>
        _invitationRewardText.LocalizeFormatted("invitation_success_stage_reward", ModifiedNickName(nickName));

    public void SetRewardThumbnail(Sprite? rewardImage) => _rewardThumbnail.ShowOrHide(rewardImage);
}

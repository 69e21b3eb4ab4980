namespace Tesmira.Fishing;

/// <summary>What the server gave at this login, until the harbour has presented it.</summary>
public sealed class LoginBonusManager(VodoResourceManager resources)
{
    public List<LoginBonusReward>? LoginBonusRewards { get; set; }

    public Task<Sprite?> GetRewardSpriteTask(string? rewardCategory, long rewardId, CancellationToken cancel) =>
        resources.GetRewardSpriteTask(rewardCategory, rewardId, cancel);
}

/// <summary>The texts and the picture of the login bonus's timeline.</summary>
public sealed class LoginBonusTimeLineView : Component
{
    [Authored]
    private readonly TextGraphic _nameText;

    [Authored]
    private readonly TextGraphic _descriptionText;

    [Authored]
    private readonly TextGraphic _commonMessageText;

    [Authored]
    private readonly TextGraphic _amountText;

    [Authored]
    private readonly Image _thumbnail;

    public void SetReward(string name, string amount, string description, string commonMessage, Sprite? thumbnailImage)
    {
        (_nameText.Text, _amountText.Text, _descriptionText.Text, _commonMessageText.Text) = (name, amount, description, commonMessage);
        _thumbnail.ShowOrHide(thumbnailImage);
    }
}

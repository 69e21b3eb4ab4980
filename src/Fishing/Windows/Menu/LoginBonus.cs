/*
 * Holds the login's rewards, passes requests for their images on to the resource manager, and
 * writes one prepared reward into the timeline's texts and thumbnail.
 */
namespace Tesmira.Fishing;

/// <summary>The rewards of this login, until the harbour has shown them.</summary>
public sealed class LoginBonusManager(VodoResourceManager resources)
{
    public List<LoginBonusReward>? LoginBonusRewards { get; set; }

    public Task<Sprite?> GetRewardSpriteTask(string? rewardCategory, long rewardId, CancellationToken cancel) =>
        resources.GetRewardSpriteTask(rewardCategory, rewardId, cancel);
}

/// <summary>The texts and the image of the login bonus's timeline.</summary>
public sealed class LoginBonusTimeLineView : Component
{
    [Authored]
    private readonly TextGraphic _rewardName;

    [Authored]
    private readonly TextGraphic _description;

    [Authored]
    private readonly TextGraphic _commonMessage;

    [Authored]
    private readonly TextGraphic _amount;

    [Authored]
    private readonly Image _thumbnail;

    /// <summary>
    /// Takes finished texts: name, amount and messages are shown as they come, so the caller
    /// localizes and formats them. The sprite may be null, as the manager's image task can yield
    /// null; the thumbnail is then hidden.
    /// </summary>
    public void SetReward(string name, string amount, string description, string commonMessage, Sprite? thumbnailImage)
    {
        _rewardName.Text = name;
        _amount.Text = amount;
        _description.Text = description;
        _commonMessage.Text = commonMessage;
        _thumbnail.ShowOrHide(thumbnailImage);
    }
}

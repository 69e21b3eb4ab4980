namespace Tesmira.Fishing;

/// <summary>Gives the text on the same object another wording for viewers, who can't do what it asks of the players.</summary>
[Needs(typeof(GameLocalizeText))]
public sealed class ViewerText : Component
{
    [Authored]
    private readonly string _label = "";

    [Inject]
    private readonly PlayerManager _playerManager;

    protected override void OnStart()
    {
        if (_playerManager.IsAudience)
            Owner.Require<GameLocalizeText>().UpdateLabel(_label);
    }
}

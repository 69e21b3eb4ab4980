namespace Tesmira.MiniGames.TemplateGame;

public sealed class GameStageView : PartyStageView<GameRules>
{
    private const string SeGameClick = "se_btn_click.mp3";

    [Authored]
    private readonly SceneObject _playPanel;

    [Authored]
    private readonly Button _goodButton;

    [Authored]
    private readonly Button _badButton;

    [Authored]
    private readonly Button _endGameButton;

    [Authored]
    private readonly SceneObject _resultView;

    [Authored]
    private readonly TextGraphic _resultText;

    [Authored]
    private readonly Button _replayButton;

    [Authored]
    private readonly PointView _playerPointView;

    [Authored]
    private readonly PointView _viewerPointView;

    [Authored]
    private readonly GiftProps _props;

    public override SceneObject? Move => _playPanel.Active ? _goodButton.Owner : null;

    /// <summary>Several in a tie.</summary>
    private IGrouping<int, TemplateGameMember>? Best =>
        Game.NowStatus.GetPlayers().GroupBy(static player => player.Point).MaxBy(static group => group.Key);

    protected override void Bind()
    {
        On(_goodButton, () => Press(true));
        On(_badButton, () => Press(false));
        On(_endGameButton, Game.EndGame);
        On(_replayButton, Game.Restart);
    }

    protected override void Draw()
    {
        var status = Game.NowStatus;
        _playPanel.Active = status.Phase == GameStatus.PhaseGame;
        _resultView.Active = status.Phase == GameStatus.PhaseResult;
        _endGameButton.Owner.Active = Party.IsOwner;
        if (status.Phase == PartyStatus.PhaseBeforeStart)
        {
            _playerPointView.Hide();
            _viewerPointView.Hide();
            return;
        }
        float? effect = Party.IsOwner ? 0 : null;
        _playerPointView.ShowPoint(Party, Roster, id => status.GetMemberByPumloId(id)?.Point, effect, isFinal: _resultView.Active);
        _viewerPointView.ShowPoint([(new Person("", Text("viewers"), ""), status.ViewerPoint)], effect);
        _resultText.Text =
            Best is { } best && best.Count() == 1 ? Text("result", Roster[best.First().PumloId].Name, best.Key) : Text("tie", Best?.Key);
    }

    protected override Task PlayAsync(CancellationToken cancel)
    {
        if (Game.Phase != GameStatus.PhaseResult)
            return Task.CompletedTask;
        Sounds.PlayShared("win");
        _props.Celebrate((Best ?? Enumerable.Empty<TemplateGameMember>()).Select(static player => player.PumloId), cancel);
        return Frame.OfferToOwnerAsync(_replayButton, 0, cancel);
    }

    private void Press(bool isGood)
    {
        Sounds.PlaySe(SeGameClick);
        Game.PushButton(isGood);
    }
}

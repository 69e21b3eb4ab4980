/*
 * Shows a round in which players press a good or a bad button, then the best score. Bind ties the
 * buttons to the rules, Draw sets what is visible from Game.NowStatus, and PlayAsync adds the
 * sound and celebration of the result. Draw and PlayAsync both take the winner from Best, so the
 * text and the celebration name the same side.
 */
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

    /// <summary>What the viewers have scored together, if they have taken part.</summary>
    private int[] ViewerPoints => Game.NowStatus.ViewerPoint == 0 ? [] : [Game.NowStatus.ViewerPoint];

    /// <summary>Several in a tie. The viewers are one more player, without an id.</summary>
    private IGrouping<int, string?>? Best =>
        Game
            .NowStatus.GetPlayers()
            .Select(static player => (player.PumloId, player.Point))
            .Concat(ViewerPoints.Select(static point => (PumloId: (string?)null, Point: point)))
            .GroupBy(static score => score.Point, static score => score.PumloId)
            .MaxBy(static group => group.Key);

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
        var isFinal = _resultView.Active;
        _playerPointView.ShowPoint(
            Party,
            Roster,
            status.GetPlayers().Select(static player => (player.PumloId, player.Point)),
            effect,
            isFinal,
            ViewerPoints
        );
        // The viewers get a single row with an empty id, which counts as final only when their
        // points aren't 0. Each point view also receives the other side's points.
        _viewerPointView.ShowPoint(
            [(new Person("", Text("viewers"), ""), status.ViewerPoint)],
            effect,
            isFinal && ViewerPoints.Length > 0,
            [.. status.GetPlayers().Select(static player => player.Point)]
        );
        // With players at 5 and 3 and viewers at 5, Best is the group of 5 with two entries, so it
        // is a tie. With viewers at 7 it holds one null id, which leads to the viewers' text. No
        // scores at all also give the tie text, with a null key.
        _resultText.Text =
            Best is not { } best || best.Count() > 1 ? Text("tie", Best?.Key)
            : best.First() is { } winner ? Text("result", Roster[winner].Name, best.Key)
            : Text("viewers_result", best.Key);
    }

    protected override Task PlayAsync(CancellationToken cancel)
    {
        if (Game.Phase != GameStatus.PhaseResult)
            return Task.CompletedTask;
        Sounds.PlayShared("win");
        // Holds all who share the top score, with null for the viewers, and is empty if there are
        // no scores.
        string?[] winners = [.. Best ?? Enumerable.Empty<string?>()];
        // Not awaited, so the reactions run beside the replay offer.
        ReactAsync(winners).Forget();
        _props.Celebrate(winners, cancel);
        return Frame.OfferToOwnerAsync(_replayButton, 0, cancel);
    }

    private void Press(bool isGood)
    {
        Sounds.PlaySe(SeGameClick);
        Game.PushButton(isGood);
    }
}

/*
 * Runs the story game as a chain of phases: the start, then change of answerer, answer, vote and
 * result for each turn, and finally the winners. Continue schedules the timed step that follows a
 * phase, while TimeOver, TreatInput and NextRound move on by clock, input or button. A player's
 * move leaves through Send as a command on a copy of the status, and TreatInput checks its sender
 * and phase before it changes NowStatus. The manager at the end loads the predicaments and items,
 * creates the rules and passes them the gifts.
 */
using static Tesmira.MiniGames.ZoreDuzavuzade.ZoreDuzavuzadeInput;
using static Tesmira.MiniGames.ZoreDuzavuzade.ZoreDuzavuzadeStatus;

namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <param name="Odai">The predicaments.</param>
/// <param name="GiftItem">Pairs of a gift's id and the item that it brings.</param>
public sealed record AssetData(string[] Odai, string[] Item, string[][]? GiftItem);

/// <summary>In turn, one player tells how some items get them out of a predicament, and everybody else votes on whether they would.</summary>
public sealed class ZoreDuzavuzadeRules(Party party, AssetData data) : PartyGame<ZoreDuzavuzadeStatus, ZoreDuzavuzadeStatus>(party)
{
    private const float PhaseGameStartDuration = 3;
    private const float AbsenceTimeoutAtStartSeconds = 10;
    private const float AbsenceTimeoutSeconds = 30;
    private const int MaxThemeDraws = 5;

    private readonly List<string> _pastThemes = [];
    /// <summary>
    /// Waits here until BeginAnswer puts it into a turn. A later gift with an item overwrites it,
    /// so a turn gets at most one.
    /// </summary>
    private string? _giftItem;

    public override string? TurnOf => Phase == PhaseAnswer ? NowStatus.GetCurrentAnswerPumloId() : null;
    public override string? Speaker => Phase is >= PhaseChangeAnswer and <= PhaseDisplayResult ? NowStatus.GetCurrentAnswerPumloId() : null;
    public bool IsAnswerer => NowStatus.GetCurrentAnswerPumloId() == Party.Self && Party.OnStage.Contains(Party.Self);
    /// <summary>
    /// With four members MaxQuestionCount is 4 * 3 = 12, so this holds from question 12 on.
    /// </summary>
    public bool IsLastTurn => NowStatus.CurrentQuestionCount >= NowStatus.MaxQuestionCount;

    public override bool IsOver => Phase == PhaseDisplayWinner;

    protected override bool RepeatsPhase => Phase is PhaseAnswer or PhaseVote;

    /// <summary>
    /// How many items a turn demands, for a draw from 0 to 99 (98 with a gift's item). Without such an item, 30 % of the turns demand one, 50 %
    /// two and 20 % three.
    /// </summary>
    public static int NeededItems(int draw, bool hasGiftItem) =>
        1 + (hasGiftItem ? new[] { 24, 74, 89 } : [30, 80]).Count(threshold => draw >= threshold);

    /// <summary>Nobody votes on their own story, not even after they have left the stage.</summary>
    public bool CanVote(string pumloId) =>
        Phase == PhaseVote && pumloId != NowStatus.GetCurrentAnswerPumloId() && !NowStatus.Voters.Contains(pumloId);

    public override void Restart() => Start();

    /// <summary>The latest gift that has an item brings it into the next turn.</summary>
    public void TakeGift(int giftId) =>
        _giftItem = data.GiftItem?.FirstOrDefault(pair => pair is [var id, not "", ..] && id == $"{giftId}")?[1] ?? _giftItem;

    /// <summary>
    /// Carries the whole selection and not the change, so TreatInput can simply overwrite UseItem.
    /// </summary>
    public void SelectItem(int[] useItems) => Send(new(InputUseItem, Party.Self, useItems));

    public void EndAnswer() => Send(new(InputEndAnswer, Party.Self, []));

    public void Vote(bool voteResult) => Send(new(InputVote, Party.Self, [], voteResult));

    /// <summary>Lets a developer who owns the live move for another player.</summary>
    public void ActFor(ZoreDuzavuzadeInput input)
    {
        // The player's id stands as the sender, so a developer's move passes the same checks of
        // turn, phase and earlier vote as the player's own.
        if (Party.IsOwner)
            TreatInput(new() { InputCommand = input }, input.PumloId ?? "");
    }

    public void NextRound()
    {
        // Both paths below leave the result phase, so a second call for the same result is turned
        // away here and can't skip a turn.
        if (!Party.IsOwner || Phase != PhaseDisplayResult)
            return;
        // Round is read only after the turn has moved on: at 2 another turn follows, at 3 the
        // match ends.
        NowStatus.NextTurn(Party.OnStage);
        if (NowStatus.Round < MaxRound)
            ChangeAnswer();
        else
        {
            NowStatus.Theme = null;
            Enter(PhaseDisplayWinner, 0);
        }
    }

    protected override void Begin()
    {
        _pastThemes.Clear();
        NowStatus.Theme = data.Odai.Draw();
        NowStatus.NeedItemCount = 1;
        NowStatus.Members![0].IsAnswer = true;
        // Must be an empty array before the loop below, because LotteryItem reads it to leave out
        // what is already drawn. The empty UseItem likewise keeps the first BeginAnswer from
        // replacing anything.
        NowStatus.Items = [];
        NowStatus.UseItem = [];
        NowStatus.InputCommand = new(0, null, []);
        while (NowStatus.Items.Length < MaxItem)
            NowStatus.Items = [.. NowStatus.Items, LotteryItem()];
        Enter(PhaseGameStart, TimerAnswer);
    }

    /// <summary>
    /// Picks the next step from the phase alone. After a result only the last turn moves on by
    /// itself; the others wait for a call of NextRound.
    /// </summary>
    protected override void Continue()
    {
        if (Phase == PhaseGameStart)
            After(PhaseGameStartDuration, ChangeAnswer);
        else if (Phase == PhaseChangeAnswer)
            After(ChangeAnswerView.EffectDuration, BeginAnswer);
        else if (CountsDown)
            EndTurnIfAbsent(NowStatus.GetCurrentAnswerPumloId(), AbsenceTimeoutAtStartSeconds, EndTurnOfAbsent);
        else if (Phase == PhaseDisplayResult && IsLastTurn)
            After(ZoreDuzavuzadeStageView.VoteResultDuration, NextRound);
    }

    protected override void TreatInput(ZoreDuzavuzadeStatus command, string sender)
    {
        // Type 0 stands for no input, as Begin sets it, and is dropped without publishing.
        if (command.InputCommand is not { InputType: not 0 } input)
            return;
        var status = NowStatus;
        var isAnswerer = sender == NowStatus.GetCurrentAnswerPumloId();
        switch (input.InputType, Phase)
        {
            case (InputEndAnswer, PhaseAnswer) when isAnswerer:
                TimeOver();
                return;
            case (InputUseItem, PhaseAnswer) when isAnswerer:
                // Intersect keeps the order of the range and drops duplicates and indexes without
                // an item; Take then caps the number. With three items and two needed, [5, 2, 0,
                // 2] becomes [0, 2], and null becomes an empty selection.
                status.UseItem = [.. Enumerable.Range(0, status.Items!.Length).Intersect(input.UseItems ?? []).Take(status.NeedItemCount)];
                break;
            // CanVote checks the phase itself, hence the open pattern. Adding the sender to Voters
            // makes it refuse their second vote.
            case (InputVote, _) when CanVote(sender):
                status.Voters.Add(sender);
                if (input.VoteResult)
                    status.GoodVoteCount++;
                else
                    status.BadVoteCount++;
                break;
        }
        // Also reached when no case matched, so a refused input still sends out the unchanged
        // status.
        Publish();
    }

    /// <summary>
    /// Also ends an answer early, for the End button and for an absent answerer who had used items.
    /// </summary>
    protected override void TimeOver()
    {
        if (Phase == PhaseAnswer)
            Enter(PhaseVote, TimerVote);
        else
            ShowResult();
    }

    protected override void CheckMemberConnection()
    {
        if (CountsDown)
            EndTurnIfAbsent(NowStatus.GetCurrentAnswerPumloId(), AbsenceTimeoutSeconds, EndTurnOfAbsent);
    }

    /// <summary>Skips the vote if no item was used, because then there was no story.</summary>
    private void EndTurnOfAbsent()
    {
        if (NowStatus.UseItem is [])
            ShowResult();
        else
            TimeOver();
    }

    private void ShowResult()
    {
        // The answerer earns one point per good vote, and only if the story passes: 3 to 2 gives
        // 3, a tie of 1 to 1 gives 1, and 1 to 2 gives none.
        NowStatus.VoteResult = NowStatus.GetVoteResult();
        if (NowStatus.VoteResult)
            NowStatus.GetCurrent()!.Point += NowStatus.GoodVoteCount;
        Enter(PhaseDisplayResult);
    }

    private string LotteryItem() => data.Item.Draw(NowStatus.Items!.Contains);

    private void ChangeAnswer()
    {
        // The predicament drawn in Begin is rejected here as the current one, although it is not
        // among the past themes.
        var theme = data.Odai.Draw(candidate => candidate == NowStatus.Theme || _pastThemes.Contains(candidate), MaxThemeDraws);
        _pastThemes.Add(theme);
        NowStatus.Theme = theme;
        NowStatus.VoteResult = false;
        Enter(PhaseChangeAnswer, TimerAnswer);
    }

    /// <summary>The items that were used in the last turn are replaced.</summary>
    private void BeginAnswer()
    {
        var status = NowStatus;
        var hasGiftItem = _giftItem is not null;
        // Cuts off the fourth item that a gift brought into the last turn. Index 3 may still be in
        // UseItem, so the loop filters it out: for [1, 3] only item 1 is drawn anew.
        status.Items = status.Items![..MaxItem];
        foreach (var usedIndex in status.UseItem!.Where(static index => index < MaxItem))
            status.Items[usedIndex] = LotteryItem();
        if (_giftItem is not null)
        {
            status.Items = [.. status.Items, _giftItem];
            _giftItem = null;
        }
        // With a gift's item, a draw below 24 demands one item, 24 to 73 two, 74 to 88 three and
        // 89 to 98 all four. The flag was taken before _giftItem was emptied.
        status.NeedItemCount = NeededItems(App.Random.Range(0, hasGiftItem ? 99 : 100), hasGiftItem);
        // Cleared only now, because the loop above needs the last turn's selection.
        status.UseItem = [];
        status.GoodVoteCount = 0;
        status.BadVoteCount = 0;
        status.Voters = [];
        Enter(PhaseAnswer);
    }

    private void Send(ZoreDuzavuzadeInput input)
    {
        var command = CopyStatus();
        command.InputCommand = input;
        command.IncrementCommandIndex(Party.Self);
        SendCommand(command);
    }
}

public sealed class ZoreDuzavuzadeInitializer : MiniGameInitializer<ZoreDuzavuzadeManager>;

public sealed class ZoreDuzavuzadeManager : PartyManager<ZoreDuzavuzadeRules>
{
    protected override string StagePrefabPath => "Prefabs/ZoreDuzavuzadeStage.prefab";

    protected override async Task<ZoreDuzavuzadeRules> CreateGameAsync(Party party, Roster roster)
    {
        var data = await LoadListAsync<AssetData>("TextAssets/data.json");
        var rules = new ZoreDuzavuzadeRules(party, new(data.Odai.Filled("odai"), data.Item.Filled("item"), data.GiftItem));
        // Without a gift manager the game runs with the three drawn items alone.
        if (GiftManager != null)
            GiftManager.OnSpawnGift.Subscribe(gift => rules.TakeGift(gift.Id)).RegisterTo(Lifetime);
        return rules;
    }
}

namespace Tesmira.Features;

/// <summary>Shows one of its stages: the last whose condition a number has reached.</summary>
public abstract class StagedGift : GiftBehaviour
{
    [Authored]
    private readonly List<GiftStage> _stages = [];

    protected void ShowStageFor(int number)
    {
        var stage = _stages.Count - 1;
        while (stage >= 0 && _stages[stage].Condition > number)
            stage--;
        SyncStatus(stage);
    }

    protected override void Advance(int status)
    {
        for (var i = 0; i <= status && i < _stages.Count; i++)
            _stages[i].Piece.Active = i == status;
    }

    public sealed class GiftStage
    {
        [Authored]
        public int Condition { get; set; }

        [Authored]
        public SceneObject Piece { get; set; }
    }
}

/// <summary>Gets finer the more often the same user sends it.</summary>
public sealed class UpgradeGift : StagedGift
{
    public override GiftAttribute? Attribute => GiftAttribute.Upgrade;

    protected override bool SetUp()
    {
        if (!Gift.IsViewer)
            ShowStageFor(Gift.Status.ReceivedNumFromSameUser);
        return true;
    }
}

/// <summary>Changes as the seconds pass; they pass while it is parked, too.</summary>
public sealed class ScheduleGift : StagedGift
{
    private int _elapsedTime;

    public override GiftAttribute? Attribute => GiftAttribute.Schedule;

    protected override bool SetUp()
    {
        if (!Gift.IsViewer)
            Observable.Interval(TimeSpan.FromSeconds(1)).Subscribe(_ => Age()).AddTo(this);
        return true;
    }

    private void Age()
    {
        _elapsedTime++;
        ShowStageFor(_elapsedTime);
    }
}

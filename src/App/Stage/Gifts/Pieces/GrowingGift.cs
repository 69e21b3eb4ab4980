namespace Tesmira.Features;

/// <summary>What an <see cref="IgniteGift"/> tells all growing gifts.</summary>
public readonly record struct GiftEvent(SceneObject FromObject, int ChangeValue);

/// <summary>Grows in stages while other gifts feed it. Some stages need a success within the time limit, others that there was none.</summary>
public sealed class GrowingGift : GiftBehaviour
{
    [Authored]
    private readonly int _initValue;

    [Authored]
    private readonly int _timeLimit;

    [Authored]
    private readonly List<GrowingObject> _growingObjects = [];

    /// <summary>The names of the pieces that feed it.</summary>
    [Authored]
    private readonly List<string> _receiveObjects = [];

    private int _value;
    private bool _isSuccess;

    public override GiftAttribute? Attribute => GiftAttribute.Growing;

    protected override bool SetUp()
    {
        if (!Gift.HasAuthority)
            return true;
        // One that has changed stages goes on growing from there.
        Grow(_growingObjects.ElementAtOrDefault(Status)?.Condition ?? _initValue);
        Gift.GiftEvents.Subscribe(giftEvent => Grow(giftEvent.ChangeValue * _receiveObjects.Count(name => name == giftEvent.FromObject.Name)))
            .AddTo(this);
        Observable.Interval(TimeSpan.FromSeconds(1)).Subscribe(_ => Grow(0)).AddTo(this);
        return true;
    }

    protected override void Advance(int status)
    {
        if (_growingObjects.ElementAtOrDefault(status) is not { } goal)
            return;
        foreach (var stage in _growingObjects[Math.Max(Status, 0)..(status + 1)])
            if (!(goal.IsBeforeTimeLimit && stage.IsAfterTimeLimit) && !(goal.IsAfterTimeLimit && stage.IsBeforeTimeLimit))
                Show(stage);
        Gift.SnapToNextPose();
    }

    /// <summary>A stage that a later one has replaced stays hidden, or its effects would start again every second.</summary>
    private static void Show(GrowingObject stage)
    {
        if (stage.IsShown)
            return;
        if (stage.BeforeObject != null)
        {
            stage.AfterObject.LocalPosition = stage.BeforeObject.LocalPosition;
            stage.BeforeObject.Active = false;
        }
        stage.AfterObject.Active = true;
        stage.IsShown = true;
    }

    private void Grow(int change)
    {
        _value += change;
        Status = -1;
        for (var i = 0; i < _growingObjects.Count; i++)
        {
            var stage = _growingObjects[i];
            if (IsReached(stage))
            {
                _isSuccess |= stage.IsBeforeTimeLimit;
                Show(stage);
                Status = i;
            }
            else
            {
                stage.AfterObject.Active = false;
                stage.IsShown = false;
            }
        }
    }

    private bool IsReached(GrowingObject stage) =>
        _value >= stage.Condition
        && (
            _isSuccess
                ? !stage.IsAfterTimeLimit
                : !(stage.IsAfterTimeLimit && Gift.ElapsedTime < _timeLimit) && !(stage.IsBeforeTimeLimit && Gift.ElapsedTime > _timeLimit)
        );

    public sealed class GrowingObject
    {
        [Authored]
        public int Condition { get; set; }

        [Authored]
        public bool IsBeforeTimeLimit { get; set; }

        [Authored]
        public bool IsAfterTimeLimit { get; set; }

        [Authored]
        public SceneObject? BeforeObject { get; set; }

        [Authored]
        public SceneObject AfterObject { get; set; }

        internal bool IsShown { get; set; }
    }
}

/*
 * Rolls once for a prize by weight and shows it later. SetUp keeps the rolled index in Status, and
 * only where the gift isn't a viewer's and Status is still negative. OnUpdate reads Status, waits
 * for the scheduled time, then activates that prize's object and disables itself.
 */
namespace Tesmira.Features;

/// <summary>Shows one of several pieces after a while, by weighted chance.</summary>
public sealed class RandomAppearGift : GiftBehaviour
{
    [Authored]
    private readonly float _scheduleTime;

    [Authored]
    private List<Prize> _prizes = [];

    public override GiftAttribute? Attribute => GiftAttribute.RandomAppear;

    /// <param name="roll">From 1 to the sum of the weights.</param>
    public static int GetRandomIndex(int[] weights, int roll)
    {
        for (var i = 0; i < weights.Length; i++)
        {
            // Weights 5, 3, 2 and roll 6: 6 - 5 = 1, then 1 - 3 = -2, so index 1.
            roll -= weights[i];
            if (roll <= 0)
                return i;
        }

        return -1;
    }

    protected override bool SetUp()
    {
        // Status is an index into this sorted order; equal weights keep their authored order.
        _prizes = [.. _prizes.OrderByDescending(static prize => prize.Weight)];
        int[] weights = [.. _prizes.Select(static prize => prize.Weight)];
        if (!Gift.IsViewer && Status < 0 && weights.Sum() > 0)
            Status = GetRandomIndex(weights, App.Random.Range(1, weights.Sum() + 1));
        return true;
    }

    protected override void OnUpdate()
    {
        if (Status >= 0 && Status < _prizes.Count && Gift.ElapsedTime > _scheduleTime)
        {
            _prizes[Status].AppearObject.Active = true;
            Enabled = false;
        }
    }

    public sealed class Prize
    {
        [Authored]
        public int Weight { get; set; }

        [Authored]
        public SceneObject AppearObject { get; set; }
    }
}

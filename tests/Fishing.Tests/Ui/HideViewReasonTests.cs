/*
 * Checks when reasons to hide a view end: by a condition that is polled as time passes, or by an
 * explicit removal.
 */
namespace Tesmira.Fishing;

public sealed class HideViewReasonTests
{
    [Fact]
    public void A_reason_to_hide_a_view_is_removed_once_its_condition_holds()
    {
        using var app = TestApp.Start();
        using var reasons = new HideViewReasonManager();
        var isOver = false;
        reasons.Add(HideViewReason.NowCasting, () => isOver);
        reasons.Add(HideViewReason.OpenTutorial);

        app.Seconds(6);
        // True means that a reason other than the ignored one is active, here NowCasting.
        // OnChanged has the opposite sense: it is true once no reason is left.
        Assert.True(reasons.IsActiveIfIgnoreReasons(HideViewReason.OpenTutorial));

        isOver = true;
        app.Seconds(6);
        Assert.False(reasons.IsActiveIfIgnoreReasons(HideViewReason.OpenTutorial));
        Assert.False(reasons.OnChanged.CurrentValue);

        reasons.Remove(HideViewReason.OpenTutorial);
        Assert.True(reasons.OnChanged.CurrentValue);
    }
}

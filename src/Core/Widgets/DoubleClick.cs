namespace Tesmira.Core;

/// <summary>Many users double-click everything. The second click must not land on what the first has opened.</summary>
public static class DoubleClick
{
    private const float Seconds = 0.2f;

    /// <summary>Disables the group's controls until the second click of a double click would be over.</summary>
    public static void IgnoreDoubleClick(this CanvasGroup group)
    {
        group.KillTweens();
        group.Interactable = false;
        Tween.Value(0, 1, Seconds, static _ => { }).BoundTo(group).Then(() => group.Interactable = true);
    }
}

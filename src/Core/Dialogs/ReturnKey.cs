namespace Tesmira.Core;

/// <summary>Return presses the marked button of the dialog in front. Where there is none, it presses the one lit button that a tap could reach.</summary>
internal sealed class ReturnKey
{
    /// <summary>A hasty second press must not press what the first has opened.</summary>
    private const double Quiet = 0.4;

    private static readonly AppLocal<ReturnKey> Here = new(static () => new ReturnKey());
    private double _pressedAt = double.NegativeInfinity;

    private ReturnKey() =>
        App.Input.Keys.Where(static press => press is { Key: Key.Enter, Repeated: false } && !App.Ui.TookKey).Subscribe(_ => Press());

    /// <summary>Begins with the first thing that can be marked.</summary>
    public static void Listen() => _ = Here.Value;

    private static Button? Marked =>
        BackKey.Front is { IsOfDialog: true } front
            ? front.Owner.GetAbove<ScreenTouchBlock>()!.MarkedButton
            : OnlyOne(App.Scene.GetAll<ILamp>().Where(static lamp => lamp.IsLit && lamp.Owner.IsInReach()));

    /// <summary>Null where several buttons are lit, as in a list.</summary>
    public static Button? OnlyLitIn(SceneObject area) => OnlyOne(area.GetAllBelow<ILamp>().Where(static lamp => lamp.IsLit));

    private static Button? OnlyOne(IEnumerable<ILamp> lit) => lit.ToArray() is [var only] ? only.Owner.Get<Button>() : null;

    private void Press()
    {
        var isHasty = App.Time.UnscaledNow - _pressedAt < Quiet;
        _pressedAt = App.Time.UnscaledNow;
        if (!isHasty && Marked is { CanInteract: true } button && !IsAppearing(button))
            button.Click();
    }

    /// <summary>What comes unasked, such as a guest's request, must not be answered by a press that was meant for something else.</summary>
    private static bool IsAppearing(Button button)
    {
        // The nearest group may be the button's own, while the dialog around it fades.
        for (var at = button.Owner; at != null; at = at.Parent)
            if (at.Get<CanvasGroup>() is { Alpha: < 1 })
                return true;
        return false;
    }
}

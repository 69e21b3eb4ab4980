namespace Tesmira.Core;

/// <summary>
/// The Enter key clicks the default button of the front dialog. Without a dialog it begins a comment, or else clicks the only highlighted button within
/// reach, unless the user is choosing from a list.
/// </summary>
internal sealed class ReturnKey
{
    /// <summary>A second press within this many seconds is ignored: it must not click what the first has opened, nor act on what it has closed.</summary>
    private const double DebounceSeconds = 0.4;

    /// <summary>Whoever writes a comment doesn't notice at once that a guest's request has opened, and that their letters go nowhere.</summary>
    private const double LostTextSeconds = 1.5;

    private static readonly AppLocal<ReturnKey> Here = new(static () => new ReturnKey());
    private readonly Subject<Unit> _freePresses = new();

    /// <summary>When a press was last meant for a button.</summary>
    private double _pressedAt = double.NegativeInfinity;

    /// <summary>When a letter or digit was last typed that no field took.</summary>
    private double _lostTextAt = double.NegativeInfinity;

    private ReturnKey()
    {
        // It hears of the key first, and closes what the user has just left.
        BackKey.Listen();
        App.Input.Keys.Where(static press => press is { Key: Key.Enter, Repeated: false } && !App.Ui.TookKey).Subscribe(_ => Press());
        App.Input.Keys.Where(static press => press.Key <= Key.Digit9 && App.Ui.EditedField == null && Dialog != null)
            .Subscribe(_ => _lostTextAt = App.Time.UnscaledNow);
    }

    /// <summary>Starts listening when the first dialog or highlighted button is created.</summary>
    public static void Listen() => _ = Here.Value;

    /// <summary>Emits presses that are meant for no field and no dialog. Whoever takes the focus then has used the press.</summary>
    public static Observable<Unit> FreePresses => Here.Value._freePresses;

    private static ScreenTouchBlock? Dialog => BackKey.FrontToClose is { } front ? front.Owner.GetAbove<ScreenTouchBlock>() : null;

    private static Button? OnlyHighlighted =>
        App.Ui.IsChoosing
            ? null
            : SingleButton(App.Scene.GetAll<IHighlight>().Where(static highlight => highlight.IsLit && highlight.Owner.IsInReach()));

    /// <summary>Null if several buttons are highlighted, as in a list.</summary>
    public static Button? FindOnlyHighlighted(SceneObject area) =>
        SingleButton(area.GetAllBelow<IHighlight>().Where(static highlight => highlight.IsLit));

    private static Button? SingleButton(IEnumerable<IHighlight> lit) => lit.ToArray() is [var only] ? only.Owner.Get<Button>() : null;

    private void Press()
    {
        var isTooSoon = App.Time.UnscaledNow - _pressedAt < DebounceSeconds;
        var dialog = Dialog;
        if (dialog == null && !isTooSoon && App.Ui.Focus == null)
        {
            _freePresses.OnNext(Unit.Default);
            if (App.Ui.Focus != null)
                return;
        }
        if (dialog != null && App.Time.UnscaledNow - _lostTextAt < LostTextSeconds)
            return;
        if ((dialog != null ? dialog.EffectiveDefaultButton : OnlyHighlighted) is not { } button)
            return;
        _pressedAt = App.Time.UnscaledNow;
        if (!isTooSoon && button.CanInteract && !IsAppearing(button))
            button.Click();
    }

    /// <summary>A dialog that opens unexpectedly, such as a guest's request, must not be answered by a press meant for something else.</summary>
    private static bool IsAppearing(Button button)
    {
        // The nearest group may be the button's own, while the dialog around it fades.
        for (var at = button.Owner; at != null; at = at.Parent)
            if (at.Get<CanvasGroup>() is { Alpha: < 1 })
                return true;
        return false;
    }
}

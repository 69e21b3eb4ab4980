/*
 * Runs the owner's side of the reveal. ShowAsync goes through the items, ShowItemAsync through the
 * stages of one item, and each stage waits for a tap, a timer, a skip or the dialog's answer. The
 * skip buttons only set flags; WaitAsync polls _isHurrying, so that a skip also ends the stage
 * that is running. The dialog keeps the position in the list, and ShowAsync reads it again after
 * each item. _skipsAll is never reset, and the button subscriptions last as long as the gift.
 */
namespace Tesmira.Features;

// On the owner's device: plays the reveal of each item, in turn with the result dialog.
public sealed partial class GachaResultGift
{
    private const float SecondsAfterEnd = 1;

    /// <summary>
    /// Fires when an item's result is about to show, when the whole reveal ends and when it is
    /// cancelled. The screen service gets it anew for each item.
    /// </summary>
    private readonly Subject<Unit> _animationFinished = new();

    [Authored]
    private readonly Button _skipRevealButton;

    /// <summary>Receives the taps that end a stage early.</summary>
    [Authored]
    private readonly Button _tapArea;

    [Authored]
    private readonly SceneObject _tapField;

    [Inject]
    private readonly IScreenService _screenService;

    [Inject]
    private readonly INativeInterfaceOutput _host;

    [Inject]
    private readonly PaidDraws _paidDraws;

    /// <summary>
    /// Index of the item with which this reveal began, not always 0: if the dialog stands at 4 of
    /// 10 items, it starts at 4. The parts use it to decide whether they play.
    /// </summary>
    private int _first;
    private bool _skipsItem;
    private bool _skipsAll;

    /// <summary>Whether stages end as soon as they begin, because the user skips.</summary>
    private bool _isHurrying;

    public async Task ShowAsync(GachaResultDialogBase dialog, IReadOnlyList<IRarity> items, CancellationToken cancellationToken)
    {
        _blocker.Active = true;
        if (dialog.DialogObject is { } hidden)
            hidden.Active = false;
        _skipRevealButton.OnClickAsObservableSafety().Subscribe(_ => SkipItem(ShownItem(dialog, items))).AddTo(this);
        dialog.OnClickSkip.Subscribe(_ => SkipAll()).AddTo(this);
        try
        {
            // A call may have interrupted the reveal of the items before.
            _first = dialog.GetGachaItemListDisplayIndex();
            var index = _first;
            while (index < items.Count)
            {
                await ShowItemAsync(dialog, items, index, cancellationToken);
                // The dialog says which item is next: the user may have skipped some.
                index = items.Count > 1 && dialog.DialogObject != null ? dialog.GetGachaItemListDisplayIndex() : items.Count;
            }
            HideStages();
            PlayAvatarGesture(Phase.Disappear);
            _skipRevealButton.Owner.Active = false;
            _animationFinished.OnNext(Unit.Default);
            if (items.Count > 1 && dialog.DialogObject != null)
                await dialog.ShowAsync(cancellationToken);
            // Also ends if the dialog has been destroyed, not just hidden.
            await App.Frame.Until(() => dialog.DialogObject is not { Active: true }, cancellationToken);
        }
        catch (OperationCanceledException)
        {
            _animationFinished.OnNext(Unit.Default);
            if (dialog.DialogObject != null)
                dialog.Close();
            throw;
        }
        // Between two reveals it stays night, or the bright scene would flash up.
        if (_paidDraws.IsNextUnderWay)
            LeaveNight();
        else
            ReturnStage();
        await App.Frame.Delay(SecondsAfterEnd, cancellationToken);
    }

    /// <summary>
    /// Looked up at the click, because the dialog moves on during the reveal. Null if its index
    /// lies outside the list.
    /// </summary>
    private static IRarity? ShownItem(GachaResultDialogBase dialog, IReadOnlyList<IRarity> items) =>
        items.ElementAtOrDefault(dialog.GetGachaItemListDisplayIndex());

    private void SkipAll()
    {
        _isHurrying = true;
        _skipsAll = true;
    }

    private void SkipItem(IRarity? item)
    {
        _skipRevealButton.Owner.Active = false;
        _skipsItem = true;
        // A special item keeps its normal pace, though the button disappears. The |= keeps a hurry
        // that has already begun.
        _isHurrying |= item is not { IsSpecial: true };
    }

    private async Task ShowItemAsync(GachaResultDialogBase dialog, IReadOnlyList<IRarity> items, int index, CancellationToken cancellationToken)
    {
        var item = items[index];
        _skipsItem = false;
        // After a skip of everything, ordinary items rush past, but a special one still plays in
        // full and stops at its dialog.
        _isHurrying = _skipsAll && !item.IsSpecial;
        // Yields one pattern for each part, also for parts that don't play for this item, so that
        // a stage's number finds its pattern.
        var patterns = RarityPatterns.Choose(
            [.. _parts.Select(static part => (part.Phase, part.Patterns))],
            item,
            count => App.Random.Range(0, count)
        );
        foreach (var pattern in patterns.Reverse().Where(RarityPatterns.IsChange))
            _host.SendEvent(
                NativeEventUserEventLog.MakeViewItemChangeGachaRarityPattern(
                    $"{pattern}{(item.GuaranteeTypeValue != 0 ? "Guaranteed" : "")}",
                    $"{item.RarityValue}"
                )
            );
        _screenService.SetDialog(dialog.AnimationDialogType, _animationFinished);

        // Numbered before the filter: if only parts 0 and 2 play, the second still uses
        // patterns[2] and reports status for stage 2.
        foreach (var (stage, part) in _parts.Index().Where(stage => stage.Item.Plays(index, _first, items.Count)))
        {
            ShowStage(stage, patterns[stage]);
            _skipRevealButton.Owner.Active = !_skipsItem && !_skipsAll && part.Phase is not (Phase.Tap or Phase.Disappear) && !part.WaitDialog;
            // Without a dialog there is nothing to wait for. The remaining stages pass at once,
            // and ShowAsync then ends its loop.
            if (dialog.DialogObject == null)
                continue;
            if (part.WaitDialog)
                await WaitForDialogAsync(part, dialog, items, cancellationToken);
            else
                await WaitForTapAsync(part, dialog, cancellationToken);
        }
    }

    private async Task WaitForTapAsync(GachaResultGiftPart part, GachaResultDialogBase dialog, CancellationToken cancellationToken)
    {
        var isTapped = false;
        using var taps = _tapArea.Clicked.Subscribe(_ => isTapped = true);
        dialog.ForwardKeysTo(_tapArea);
        _tapArea.Owner.Active = dialog.DialogObject is not { Active: true };
        if (!_isHurrying)
            PlayAvatarGesture(part.Phase);
        // ShowStage has set this task, so it must run first. Taps made during the opening are
        // already counted and end the stage right after it.
        await _opening!;
        _tapField.Active = part.Phase == Phase.Tap;
        await WaitAsync(part, () => isTapped, cancellationToken);
        _tapField.Active = false;
        _tapArea.Owner.Active = false;
    }

    private async Task WaitForDialogAsync(
        GachaResultGiftPart part,
        GachaResultDialogBase dialog,
        IReadOnlyList<IRarity> items,
        CancellationToken cancellationToken
    )
    {
        // Goes on to the next item without showing this result. A single item, or one that the
        // user skipped by itself, still shows it.
        if (_isHurrying && _skipsAll && !_skipsItem && items.Count > 1)
        {
            dialog.OnClickNextInvoke();
            return;
        }
        // Otherwise WaitAsync would end at once and the result would only flash up.
        _isHurrying = false;
        _animationFinished.OnNext(Unit.Default);
        PlayAvatarGesture(part.Phase);
        // Begun before the dialog shows, so that a click while it is still appearing counts.
        var answer = Task.WhenAny(dialog.OnClickOkAsync(), dialog.OnClickNextAsync(), dialog.OnClickCancelAsync());
        await dialog.ShowAsync(cancellationToken);
        await WaitAsync(part, IsAnswered, cancellationToken);
        // The timer or a skip ended the wait, so this stands in for the user's click on Next.
        if (!IsAnswered())
            dialog.OnClickNextInvoke();

        bool IsAnswered() => answer.IsCompleted || dialog.DialogObject is not { Active: true };
    }

    /// <summary>
    /// A timer of 3 ends the stage after 3 seconds at the latest; with 0 or less it lasts until
    /// isDone or a skip.
    /// </summary>
    private Task WaitAsync(GachaResultGiftPart part, Func<bool> isDone, CancellationToken cancellationToken) =>
        App.Frame.Until(() => _isHurrying || isDone(), part.Timer > 0 ? part.Timer : float.PositiveInfinity, cancellationToken);
}

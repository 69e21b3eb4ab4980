/*
 * Runs the header that the stack's screens share: its title, its button and the slides that bring
 * them in and out. Presses of either button leave through OnInteract, which the stack passes on to
 * its current screen. The slides of Show, Hide and the setters run through Step, which holds
 * _isBusy until they end; meanwhile presses, Show, Hide and SetTitleAndButton are ignored.
 * DestroyView waits for a running step before it slides the header out and closes it.
 */
namespace Tesmira.Fishing;

/// <summary>The title above the stack's screens, with a back or a close button. It only reports the press.</summary>
public sealed class ModalHeader : SynchronizedViewBase
{
    public const string ViewName = "Parts/ModalHeader";

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Authored]
    private readonly TextGraphic _labelTitle;

    [Authored]
    private readonly UISlideAnimation _animTitle;

    [Authored]
    private readonly UISlideAnimation _animButtonClose;

    [Authored]
    private readonly UISlideAnimation _animButtonBack;

    [Authored]
    private readonly GameButton _modalClose;

    [Authored]
    private readonly GameButton _modalBack;

    private readonly Subject<object?> _onInteract = new();
    /// <summary>
    /// A counter and not a flag, because SetTitle and SetButton don't check it and their steps may
    /// overlap; the header is free when the last one ends.
    /// </summary>
    private readonly BooleanCounter _isBusy = new();

    public Canvas Canvas => Owner.Require<Canvas>();
    public CanvasGroup CanvasGroup => Owner.Require<CanvasGroup>();
    public Observable<object?> OnInteract => _onInteract;
    public string Title => _labelTitle.Text;
    public ModalHeadersButtonType ButtonType { get; private set; }
    public bool IsVisible { get; private set; }
    public bool IsBusy => _isBusy.Value.CurrentValue;
    public bool IsAcceptedDestroy { get; private set; }

    private UISlideAnimation? CurrentButtonsAnimation =>
        ButtonType switch
        {
            ModalHeadersButtonType.Close => _animButtonClose,
            ModalHeadersButtonType.Back => _animButtonBack,
            _ => null,
        };

    /// <summary>Accepts one press a second, of either button. Those who can't press them don't see them.</summary>
    public void SetupUIEvents(bool isInteractable)
    {
        _modalClose.Owner.Active = isInteractable;
        _modalBack.Owner.Active = isInteractable;
        // Both buttons share this time, so a press of one at 5.0 also blocks the other until 6.0.
        var next = 0.0;
        bool IsReady() => !IsBusy && App.Time.Now >= next;
        _modalClose
            .Taps(isInteractable, IsReady)
            .Merge(_modalBack.Taps(isInteractable, IsReady))
            .Do(_ => next = App.Time.Now + 1)
            .Subscribe(_ => _onInteract.OnNext(null))
            .AddTo(this);
    }

    public Task Show() => IsAcceptedDestroy || IsBusy || IsVisible ? Task.CompletedTask : Step(ShowAll);

    public Task Hide() => IsAcceptedDestroy || IsBusy || !IsVisible ? Task.CompletedTask : Step(HideAll);

    /// <summary>Ignored while the header is busy. A hidden header shows the new values the next time.</summary>
    public Task SetTitleAndButton(string title, ModalHeadersButtonType buttonType) =>
        IsBusy || (_labelTitle.Text == title && ButtonType == buttonType)
            ? Task.CompletedTask
            : Step(async () =>
            {
                // The old button has to slide out before ButtonType changes, since
                // CurrentButtonsAnimation picks the part by it. From Back to Close, the back
                // button leaves and then the close button comes in.
                var wasVisible = IsVisible;
                if (wasVisible)
                    await HideAll();
                _labelTitle.Text = title;
                ButtonType = buttonType;
                if (wasVisible)
                    await ShowAll();
            });

    public Task SetButton(ModalHeadersButtonType buttonType) =>
        ButtonType == buttonType
            ? Task.CompletedTask
            : Step(async () =>
            {
                await Slide(CurrentButtonsAnimation, false);
                ButtonType = buttonType;
                await Slide(CurrentButtonsAnimation, true);
            });

    public Task SetTitle(string title) =>
        _labelTitle.Text == title
            ? Task.CompletedTask
            : Step(async () =>
            {
                await _animTitle.Hide();
                _labelTitle.Text = title;
                await _animTitle.Show();
            });

    public async Task DestroyView()
    {
        if (IsAcceptedDestroy || !Alive)
            return;
        IsAcceptedDestroy = true;
        // IsAcceptedDestroy is already set, so Show and Hide do nothing from here on; that is why
        // HideAll is called directly below.
        await App.Frame.Until(() => !IsBusy, Lifetime);
        if (IsVisible)
            await HideAll();
        _viewManager.CloseView(this);
    }

    private static Task Slide(UISlideAnimation? part, bool isShown) =>
        part == null ? Task.CompletedTask
        : isShown ? part.Show()
        : part.Hide();

    private async Task Step(Func<Task> step)
    {
        // The hold is released even if the step throws.
        using var hold = _isBusy.Increment();
        await step();
    }

    private Task ShowAll()
    {
        // Set before the slides, while HideAll clears it after them, so the header counts as
        // visible during both. None brings in nothing, TitleOnly only the title.
        IsVisible = true;
        return Task.WhenAll(Slide(ButtonType == ModalHeadersButtonType.None ? null : _animTitle, true), Slide(CurrentButtonsAnimation, true));
    }

    private async Task HideAll()
    {
        await Task.WhenAll(_animTitle.Hide(), Slide(CurrentButtonsAnimation, false));
        IsVisible = false;
    }
}

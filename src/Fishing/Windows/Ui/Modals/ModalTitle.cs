/*
 * Shows a localized title and an optional back button for a modal, which sets them up with
 * InitializeModalTitle and slides them with Show and Hide.
 */
namespace Tesmira.Fishing;

/// <summary>The title and back button of a modal that is not on the stack.</summary>
public sealed class ModalTitle : Component
{
    [Authored]
    private readonly TextGraphic _labelTitle;

    [Authored]
    private readonly UISlideAnimation? _animTitle;

    [Authored]
    private readonly GameButton _modalBack;

    [Authored]
    private readonly UISlideAnimation? _animButtonBack;

    public void InitializeModalTitle(string titleLocalizeKey, Action? backButtonBehaviour, bool isPlayer)
    {
        _labelTitle.Localize(titleLocalizeKey);
        // A null action hides the button and leaves the title alone.
        _modalBack.Owner.Active = backButtonBehaviour is not null;
        _modalBack.Taps(isPlayer).Subscribe(_ => backButtonBehaviour?.Invoke()).AddTo(this);
    }

    public Task Show() => Task.WhenAll(Slides().Select(static slide => slide.Show()));

    public Task Hide() => Task.WhenAll(Slides().Select(static slide => slide.Hide()));

    /// <summary>
    /// OfType drops the animations that are null, so Show and Hide wait only for those that were
    /// assigned.
    /// </summary>
    private IEnumerable<UISlideAnimation> Slides() => new[] { _animTitle, _animButtonBack }.OfType<UISlideAnimation>();
}

namespace Tesmira.Features;

/// <summary>A question that a window places among its own controls.</summary>
public sealed class ClosetAlertView : Component
{
    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    /// <summary>True for OK, false for Cancel.</summary>
    public Observable<bool> OnClickAlertOk => _okButton.Clicked.Select(static _ => true).Merge(_cancelButton.Clicked.Select(static _ => false));

    public void Show() => Owner.Active = true;

    public void Hide() => Owner.Active = false;
}

namespace Tesmira.Fishing;

/// <summary>The view of a screen that pops up over another.</summary>
public class PopupView : ModalManageViewBase
{
    [Authored]
    private readonly UIScaleAnimation _popup;

    /// <summary>True from the end of its opening animation to the start of its closing one.</summary>
    public bool IsFullyShown { get; private set; }

    public async Task PopIn()
    {
        await _popup.Show();
        IsFullyShown = true;
    }

    public Task PopOut()
    {
        IsFullyShown = false;
        return _popup.Hide();
    }

    protected override Task OnShow() => PopIn();

    protected override Task OnHide() => PopOut();
}

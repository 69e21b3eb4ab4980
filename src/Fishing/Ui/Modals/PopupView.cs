namespace Tesmira.Fishing;

/// <summary>The view of a screen that pops up over another.</summary>
public class PopupView : ModalManageViewBase
{
    [Authored]
    private readonly UIScaleAnimation _popup;

    /// <summary>True from the end of its opening animation to the start of its closing one.</summary>
    public bool IsAtRest { get; private set; }

    public async Task PopIn()
    {
        await _popup.Show();
        IsAtRest = true;
    }

    public Task PopOut()
    {
        IsAtRest = false;
        return _popup.Hide();
    }

    protected override Task OnShow() => PopIn();

    protected override Task OnHide() => PopOut();
}

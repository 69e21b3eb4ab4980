namespace Tesmira.Core;

/// <summary>The bar on top of a window: the way back, and what the window is called.</summary>
public sealed class TopBar : Component
{
    [Authored]
    private readonly Button _backButton;

    [Authored]
    private readonly TextGraphic _title;

    /// <summary>Emits for a tap on the way back and for the back key.</summary>
    public Observable<Unit> Back => _backButton.OnClickAsObservableSafety().Merge(BackKeyHelper.PressesFor(_backButton));

    public void SetTitle(string title) => _title.Text = title;
}

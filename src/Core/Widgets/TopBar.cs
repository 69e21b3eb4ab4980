namespace Tesmira.Core;

/// <summary>The bar at the top of a window: the back button and the window's title.</summary>
public sealed class TopBar : Component
{
    [Authored]
    private readonly Button _backButton;

    [Authored]
    private readonly TextGraphic _title;

    /// <summary>Emits for a tap on the back button and for the back key.</summary>
    public Observable<Unit> Back => _backButton.OnClickAsObservableSafety().Merge(BackKeyHelper.PressesFor(_backButton));

    public void SetTitle(string title) => _title.Text = title;
}

namespace Tesmira.Desktop;

/// <summary>What the host shows while the view is closed: the way back into it.</summary>
internal sealed class HostMenu : Component
{
    [Authored]
    private readonly SceneObject _menu;

    [Authored]
    private readonly Button _openButton;

    protected override void OnStart()
    {
        HostApp.Current.Heard.Where(static heard => heard is { Name: "VantorView", Action: "Close" }).Subscribe(_ => Show()).AddTo(this);
        HostApp.Current.Opened.Subscribe(_ => _menu.Active = false).AddTo(this);
        _openButton.Clicked.Subscribe(_ => HostApp.Current.Launch("")).AddTo(this);
    }

    private void Show() => _menu.Require<FadeInAnimation>().StartAnimation(0.24f);
}

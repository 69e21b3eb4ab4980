namespace Tesmira.Features;

/// <summary>Leads from Home to the other windows, and out of the view.</summary>
public sealed class HomePresenter : AbstractPresenter
{
    protected override void OnStart() => Owner.GetBelow<HomeView>()!.OnClick.Subscribe(Go).AddTo(this);

    private void Go(WindowType type)
    {
        if (type == WindowType.None)
            Router.GoToVantorCloseState(startFromDownload: false);
        else
            Router.Transition(type);
    }
}

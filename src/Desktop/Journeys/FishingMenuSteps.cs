using Tesmira.Fishing;

namespace Tesmira.Desktop;

/// <summary>Opens screens of the fishing game that no button leads to.</summary>
internal static class FishingMenuSteps
{
    /// <summary>Shows a button that the game keeps hidden.</summary>
    [Step("reveal")]
    public static async Task Reveal(Journey journey, string name)
    {
        var hidden = await journey.UntilAsync(() =>
            App.Scene.GetAll<GameButton>(inactiveToo: true).FirstOrDefault(button => button.Name == name)
            ?? throw new InvalidOperationException($"There is no button '{name}'.")
        );
        hidden.Owner.Active = true;
    }

    /// <summary>Opens a view by its name. A view of the coin exchange also gets the user's coins and the server's rate.</summary>
    [Step("fishing-view")]
    public static async Task Open(Journey journey, string name)
    {
        var game = await journey.UntilAsync(Game);
        var view = await game.Resolve<SynchronizedViewManager>().OpenView(name);
        if (view.Owner.Get<MedalChargeTesmiraCoinProductView>() is not { } exchange)
            return;
        exchange.PreInitialize(isPlayer: true, wasOpenThisViewFromModalsManagePresenter: false);
        await exchange.Initialize();
        exchange.SetSaving(game.Resolve<VodoTesmiraCoinManager>().TesmiraCoin.CurrentValue);
        if (exchange is MedalChargeTesmiraCoinSliderView slider)
            slider.SetCoinRate((await game.Resolve<VodoAPIAdapter>().GetExchangeCoinRate(view.Lifetime)).ExchangeCoinRate);
        exchange.UpdateDisplayValue();
        await exchange.Show();
    }

    [Step("close-fishing-view")]
    public static async Task Close(Journey journey, string name) =>
        (await journey.UntilAsync(Game)).Resolve<SynchronizedViewManager>().CloseView(name);

    /// <summary>Scrolls a list, which loads more rows meanwhile, until this row is the last one visible.</summary>
    [Step("scroll-to-row")]
    public static Task ScrollToRow(Journey journey, string name, int row) =>
        journey.UntilAsync(() =>
        {
            var list = AppDriver.FindVisible(name).Require<RowList>();
            list.Offset = row * list.SizeOf(0) - list.Owner.Rect.Area.Height;
            return list.Count >= row ? true : throw new InvalidOperationException($"'{name}' has {list.Count} rows.");
        });

    internal static Container Game() =>
        App.Scene.Get<GameInstaller>(inactiveToo: true) is { } session
            ? Container.Of(session.Owner)
            : throw new InvalidOperationException("The fishing game is not running.");
}

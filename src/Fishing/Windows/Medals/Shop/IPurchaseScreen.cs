namespace Tesmira.Fishing;

/// <summary>A screen on which the user pays for something. It stays until they have answered it, whatever the owner does meanwhile.</summary>
internal interface IPurchaseScreen
{
    bool IsPurchasing { get; }
}

internal static class PurchaseScreens
{
    public static bool IsAnyOpen => App.Scene.GetAll<IPurchaseScreen>().Any(static screen => screen.IsPurchasing);

    /// <summary>Delays changes while the user is paying. Of those that come meanwhile, they follow the last one.</summary>
    public static Observable<T> AfterPurchase<T>(this Observable<T> changes) =>
        changes.SelectAwait(
            static async (change, cancel) =>
            {
                await App.Frame.Until(static () => !IsAnyOpen, cancel);
                return change;
            },
            AwaitOperation.Switch
        );
}

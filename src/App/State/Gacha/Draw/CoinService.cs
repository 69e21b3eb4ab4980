namespace Tesmira.Features;

/// <summary>The user's coins. The host keeps them and reports every change.</summary>
public sealed class CoinService(AppDataHolder appDataHolder)
{
    private readonly ReactiveProperty<int> _userCoin = new(-1);
    private readonly SerialDisposable _subscription = new();

    /// <summary>-1 until <see cref="Init"/>.</summary>
    public ReadOnlyReactiveProperty<int> UserCoin => _userCoin;

    public void Init() => _subscription.Disposable = appDataHolder.NativeState.Subscribe(state => _userCoin.Value = state.Coin);
}

using System.Diagnostics;
using Tesmira.Core;
using Tesmira.Desktop;
using Tesmira.LocalServers;

namespace Tesmira.Workshop;

/// <summary>What the servers have confirmed to the user of the program, who must find it again whatever fails.</summary>
/// <param name="Items">Clothes with their colours.</param>
/// <param name="Worn">Items of the look that others see.</param>
internal sealed record UserInventory(int Coins, string Items, string Worn, IReadOnlyDictionary<long, long> Furniture)
{
    /// <summary>The program asks again after a failure, in steps of five seconds.</summary>
    private static readonly TimeSpan MaxDelay = TimeSpan.FromSeconds(30);

    private static string User => HostApp.Current.PumloId;

    public static UserInventory Of(InProcessServers servers) =>
        new(
            servers.Get<Wallet>().Balance(User),
            List(servers.Get<Looks>().ItemsOf(User).Select(static item => $"{item!["id"]}-{item["color"]}")),
            List(servers.Get<Looks>().Current(User)?["parts_sets"]?.AsArray().Select(static item => $"{item!["id"]}") ?? []),
            servers.Get<RoomStore>().Owned(User)
        );

    /// <summary>Completes with what the program does not show of this, or with null.</summary>
    public async Task<string?> FindMissingAsync(Bench bench)
    {
        var start = Stopwatch.GetTimestamp();
        while (Compare(bench) is { } difference)
        {
            if (Stopwatch.GetElapsedTime(start) > MaxDelay)
                return difference;
            await App.Frame.Next();
        }
        return null;
    }

    /// <summary>What was there before and is gone, or null. Coins are not compared, since the steps may spend them.</summary>
    public string? FindLost(UserInventory before) =>
        before.Items.Split(' ', StringSplitOptions.RemoveEmptyEntries).Except(Items.Split(' ')).Any() ? $"The items {before.Items} became {Items}"
        : before.Furniture.Any(had => Furniture.GetValueOrDefault(had.Key) < had.Value) ? "Furniture is gone"
        : null;

    private string? Compare(Bench bench)
    {
        var user = bench.Get<UserAvatarService>();
        var coins = HostApp.Current.Profile.CurrentValue?.Coin;
        var items = List(user.UserItems.Select(static item => $"{item.PartsSetId}-{item.ColorId}"));
        var worn = List(user.GetCurrentUserAvatar()?.PartsSets.Select(static item => $"{item.Id}") ?? []);
        return coins != Coins ? $"The program shows {coins} coins, and the servers have {Coins}"
            : items != Items ? $"The program knows the items {items}, and the servers have {Items}"
            : worn != Worn ? $"The program wears {worn}, and others see {Worn}"
            : null;
    }

    private static string List(IEnumerable<string> names) => string.Join(' ', names.Order(StringComparer.Ordinal));
}

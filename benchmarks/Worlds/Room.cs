using System.Diagnostics;
using Tesmira.Features;
using Tesmira.Worlds;

namespace Benchmarks;

/// <summary>A room at its limit of 200 pieces, with four avatars. It may cost four times as much as <see cref="HomeDrawn"/>, and take 3 s to open.</summary>
public sealed class Room : World
{
    private TimeSpan _opening;

    public override bool Draws => true;

    protected override int Members => 4;

    public override string Measure() => $"{base.Measure()}  opens in {_opening.TotalSeconds:F1} s";

    protected override async Task StartAsync()
    {
        var room = Get<RoomService>();
        await room.FetchRoomLiveGameAsync(refresh: false, default);
        var catalogue = await Get<RoomFurnitureMasterService>().FetchAsync(forceFetch: false, default);
        // Every free piece for the floor, in turn, until the room is full.
        var pieces = catalogue!
            .FurnitureList.Where(static piece => piece.Category!.CategoryGroup == RoomFurnitureCategoryGroup.Floor)
            .SelectMany(static piece => Enumerable.Range(0, (int)piece.CountForFree).Select(turn => (piece.FurnitureId, Turn: turn)))
            .OrderBy(static piece => piece.Turn)
            .Take(RoomSettings.MaxFurnitureCount)
            .Select(
                static (piece, index) =>
                    new RoomFurniturePlacementModel(piece.FurnitureId, index % 10 * 50 - 225, 0, index / 10 * 39 - 375, InstanceId: index + 1)
            );
        if (
            await Get<RoomRepository>().UpdateMyPlacementsAsync(new RoomSave(RoomId: "", [.. pieces], MediaId: 0), basis: null, default) is
            { Ok: false } refused
        )
            throw new InvalidOperationException(refused.Error.Message);

        // The first visit fetches the bundles.
        for (var visit = 0; visit < 2; visit++)
        {
            var clock = Stopwatch.StartNew();
            await Get<WorldSwitcher>().SwitchWorldAsync(room.RoomLiveGame!, default);
            await App.Frame.Until(() => room.IsRoomInitialized.Value);
            _opening = clock.Elapsed;
        }
        await AppDriver.TapAsync("RoomCommentSwitchToWorldButton");
    }
}

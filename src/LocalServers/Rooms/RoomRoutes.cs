/*
 * Connects the room calls of the gateway to the room store and turns its data into messages. Calls
 * that change something take the user from the session, never from the request, and the store
 * checks that the room is theirs. Reading another user's placements takes the id from the path
 * instead. The master list joins the catalogue with the user's language and the address of the
 * images.
 */
namespace Tesmira.LocalServers;

/// <summary>The furniture catalogue, and the users' rooms. Everybody may look at a room; only its owner changes it.</summary>
internal sealed class RoomRoutes(FurnitureCatalogue catalogue, RoomStore rooms, Texts texts, ServerAddress address) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Gateway.MapGet("v2/room/furniture/master/list", (HttpContext context) => Gateway.Answer(Master(Gateway.CurrentUser(context))));
        routes.Gateway.MapGet(
            "v2/room/furniture/inventory/list",
            (HttpContext context) => Gateway.Answer(Inventory(Gateway.CurrentUser(context).Id))
        );
        routes.Gateway.MapGet("v2/room/furniture/placements/{pumloId}", (string pumloId) => Gateway.Answer(Placements(pumloId)));
        // A missing header reads as an empty text, which Save understands: without a room id it
        // changes the current room, and without a basis it replaces whatever stands there.
        routes.Gateway.MapMessage<Api.RoomFurniturePlacementsUpdateRequest>(
            "v2/room/furniture/placements/update",
            (context, user, request) =>
                Done(() =>
                    rooms.Save(
                        user.Id,
                        context.Request.Headers["x-pumlo-room-id"].ToString(),
                        context.Request.Headers["x-pumlo-room-basis"].ToString(),
                        request.Placements
                    )
                )
        );
        routes.Gateway.MapMessage<Api.RoomCreateRequest>(
            "v2/room/create",
            (user, _) => Gateway.Answer(new Api.RoomCreateResponse { Room = rooms.Create(user.Id) })
        );
        routes.Gateway.MapMessage<Api.RoomSetCurrentRequest>(
            "v2/room/set_current",
            (user, request) => Done(() => rooms.SetCurrent(user.Id, request.RoomId))
        );
        routes.Gateway.MapMessage<Api.RoomDeleteRequest>("v2/room/delete", (user, request) => Done(() => rooms.Delete(user.Id, request.RoomId)));
        // Gives pieces through the same store method as a gacha draw, but several at once.
        routes.Commands.Add(
            "furniture",
            (User user, int id, int count) =>
            {
                rooms.Give(user.Id, id, count);
            }
        );
    }

    /// <summary>
    /// For changes that have nothing to report. If the change throws a refusal, the empty response
    /// is never built and the exception travels on to the caller.
    /// </summary>
    private static IResult Done(Action change)
    {
        change();
        return Gateway.Answer(new Api.EmptyResponse());
    }

    /// <summary>
    /// Category icons are found by name in lower case, so a category "Sofa" needs the image
    /// sofa.png.
    /// </summary>
    private Api.RoomFurnitureMasterListResponse Master(User user) =>
        new()
        {
            Categories =
            {
                catalogue.Categories.Select(category => new Api.RoomFurnitureCategory
                {
                    CategoryId = category.Id,
                    CategoryGroup = category.Group,
                    Priority = category.Id,
                    IconUrl = $"{address.Http}origin/rooms/categories/{category.Name.ToLowerInvariant()}.png",
                }),
            },
            Items = { catalogue.All.Select(piece => Describe(user, piece)) },
        };

    /// <summary>
    /// A piece without a picture of its own uses its Image as the icon. A Base other than 0 marks a
    /// piece that borrows a template: with Base 12, the program gets piece 12 as the template and
    /// Image as the texture to put on it. Free pieces are announced with their count here, since
    /// the inventory lists just what was won.
    /// </summary>
    private Api.RoomFurniture Describe(User user, Furniture piece) =>
        new()
        {
            FurnitureId = piece.Id,
            Name = texts.Choose(user, piece.Name),
            CategoryId = catalogue.CategoryOf(piece).Id,
            DistributionType = piece.Free > 0 ? Api.RoomFurnitureDistributionType.Free : Api.RoomFurnitureDistributionType.Purchased,
            PlacementLimit = piece.Limit,
            CountForFree = piece.Free,
            IconUrl = $"{address.Http}origin/{(piece.Picture != "" ? piece.Picture : piece.Image)}",
            ExternalUse = true,
            CustomTexture =
                piece.Base == 0 ? null : new() { BaseFurnitureId = piece.Base, CustomTextureImageUrl = $"{address.Http}origin/{piece.Image}" },
        };

    private Api.RoomFurnitureInventoryListResponse Inventory(string user)
    {
        // Must come before the list of rooms is read: it creates a room for a user who has none,
        // and the list then contains it.
        var current = rooms.Current(user);
        return new()
        {
            Items = { rooms.Owned(user).Select(item => new Api.RoomFurnitureInventoryItem { FurnitureId = item.Key, Count = item.Value }) },
            Placements = { current.Placements },
            CurrentRoomId = current.RoomId,
            Rooms = { rooms.Of(user).Select(entry => entry.Room) },
            MaxRooms = RoomStore.MaxRooms,
        };
    }

    /// <summary>
    /// Reads the rooms without asking for the current one, because that would create a room for
    /// whoever is looked at. A user without rooms, or an unknown id, gives an empty list.
    /// </summary>
    private Api.RoomFurniturePlacementsGetResponse Placements(string user) =>
        new() { PumloId = user, Placements = { rooms.Of(user).Where(entry => entry.IsCurrent).SelectMany(entry => entry.Room.Placements) } };
}

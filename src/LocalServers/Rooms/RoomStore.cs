/*
 * Keeps in the database what furniture each user has won and how their rooms are furnished. Rooms
 * are read through one query that drops pieces missing from the catalogue, and the other methods
 * build on its result, so ownership is checked by searching the user's own rooms. Exactly one room
 * should carry the current flag; creating, choosing and deleting rooms each maintain that. A save
 * is checked against the catalogue and the user's furniture before it replaces the stored
 * placements. Methods that write call each other inside their own Write.
 */
using System.Security.Cryptography;
using Google.Protobuf;
using Group = Tesmira.Tesmira.Api.RoomFurnitureCategoryGroup;

namespace Tesmira.LocalServers;

/// <summary>Each user's furniture and rooms. A user always has a room, and one of them is the current one.</summary>
[Schema(
    "rooms-1",
    """
        CREATE TABLE rooms (id INTEGER PRIMARY KEY AUTOINCREMENT, user TEXT NOT NULL REFERENCES users (id), current INTEGER NOT NULL, placements BLOB NOT NULL) STRICT;
        CREATE TABLE furniture (user TEXT NOT NULL REFERENCES users (id), id INTEGER NOT NULL, count INTEGER NOT NULL, PRIMARY KEY (user, id)) STRICT
        """
)]
internal sealed class RoomStore(Database database, FurnitureCatalogue catalogue)
{
    public const int MaxRooms = 5;

    /// <summary>
    /// Wallpaper, carpet and the other surfaces do not count towards this.
    /// </summary>
    private const int MaxPieces = 200;

    /// <summary>In hundredths of a metre, with room for what leans over the edge of a table.</summary>
    private const int MaxCoordinate = 600;

    /// <summary>How many the user has of each piece that they have won, including the free ones.</summary>
    public Dictionary<long, long> Owned(string user) =>
        database
            .Read(connection =>
                connection.Select("SELECT id, count FROM furniture WHERE user = ?1", row => (Id: row.GetInt64(0), Count: row.GetInt64(1)), user)
            )
            .ToDictionary(won => won.Id, won => won.Count + (catalogue.Find(won.Id)?.Free ?? 0));

    /// <returns>Whether the user had one before.</returns>
    public bool Give(string user, long furnitureId, int count = 1) =>
        database.Write(connection =>
        {
            // Has to be read before the insert, after which the answer would always be yes.
            var had = Owned(user).ContainsKey(furnitureId);
            // Stores won pieces without the free ones, which Owned adds on reading. With 2 free
            // pieces and 1 won, the row holds 1 and Owned says 3; winning another raises the row
            // to 2.
            connection.Execute("INSERT INTO furniture VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET count = count + ?3", user, furnitureId, count);
            return had;
        });

    /// <summary>Oldest first, without furniture that is no longer in the catalogue.</summary>
    public List<(Api.Room Room, bool IsCurrent)> Of(string user) =>
        database.Read(connection =>
            connection.Select(
                "SELECT id, current, placements FROM rooms WHERE user = ?1 ORDER BY id",
                row =>
                    (
                        new Api.Room
                        {
                            RoomId = $"{row.GetInt64(0)}",
                            Placements =
                            {
                                Api.Room.Parser.ParseFrom((byte[])row[2]).Placements.Where(one => catalogue.Find(one.FurnitureId) is not null),
                            },
                        },
                        row.GetBoolean(1)
                    ),
                user
            )
        );

    /// <summary>
    /// Uses Write although it mostly reads, since a user without a current room gets a new one.
    /// Find gives an empty tuple when nothing matches, and its Room is then null.
    /// </summary>
    public Api.Room Current(string user) => database.Write(_ => Of(user).Find(one => one.IsCurrent).Room ?? Create(user));

    /// <summary>Creates an empty room, which becomes the current one.</summary>
    public Api.Room Create(string user) =>
        database.Write(connection =>
        {
            // Counted before the insert: with four rooms a fifth is allowed, with five the call is
            // refused.
            Require(Of(user).Count < MaxRooms, $"You can have {MaxRooms} rooms at most.");
            // Clears the flag on the older rooms first, so that the new row is the only current
            // one.
            connection.Execute("UPDATE rooms SET current = 0 WHERE user = ?1", user);
            // An empty blob is a valid message without fields, so it reads back as a room without
            // placements.
            connection.Execute("INSERT INTO rooms (user, current, placements) VALUES (?1, 1, x'')", user);
            // Finds the row just inserted. If it were not marked as current, Current would call
            // Create again.
            return Current(user);
        });

    public void SetCurrent(string user, string roomId) =>
        database.Write(connection =>
        {
            var room = FindOwn(user, roomId);
            // The comparison yields 1 for the chosen room and 0 for the others, so a single
            // statement moves the flag.
            connection.Execute("UPDATE rooms SET current = (id = ?2) WHERE user = ?1", user, long.Parse(room.RoomId));
        });

    public void Delete(string user, string roomId) =>
        database.Write(connection =>
        {
            var rooms = Of(user).Select(one => one.Room.RoomId).ToList();
            // FindOwn refuses an id that is not among the user's rooms, so the DELETE below, which
            // looks at the id alone, cannot reach somebody else's room.
            rooms.Remove(FindOwn(user, roomId).RoomId);
            Require(rooms.Count > 0, "Your last room cannot be deleted.");
            // Moves the flag before the row goes, to the oldest room that remains. Of the rooms 3,
            // 5 and 8, deleting the current 5 makes 3 current; deleting 8 while 5 is current
            // changes no flag.
            if (Current(user).RoomId == roomId)
                SetCurrent(user, rooms[0]);
            connection.Execute("DELETE FROM rooms WHERE id = ?1", long.Parse(roomId));
        });

    /// <summary>Replaces what stands in a room.</summary>
    /// <param name="roomId">Empty for the current one.</param>
    /// <param name="basis">The hash of what the program has changed; empty if it replaces any. Another program may have saved the room since.</param>
    public void Save(string user, string roomId, string basis, IReadOnlyList<Api.RoomFurniturePlacement> placements) =>
        database.Write(connection =>
        {
            var room = roomId == "" ? Current(user) : FindOwn(user, roomId);
            // Compares with the room as the program saw it, which means without pieces that have
            // left the catalogue.
            if (basis != "" && basis != HashOf(room.Placements))
                throw new RefusedException(ErrorCode.RoomOutdated, "This room was changed meanwhile.");
            Check(Owned(user), placements);
            // The blob holds placements only; the room's id comes from its row when it is read.
            connection.Execute(
                "UPDATE rooms SET placements = ?2 WHERE id = ?1",
                long.Parse(room.RoomId),
                new Api.Room { Placements = { placements } }.ToByteArray()
            );
        });

    /// <summary>
    /// Another user's room and one that does not exist are refused in the same way.
    /// </summary>
    private Api.Room FindOwn(string user, string roomId) =>
        Of(user).Find(one => one.Room.RoomId == roomId).Room
        ?? throw new RefusedException(ErrorCode.RoomDeleted, "The user has no such room.", "room_deleted_elsewhere");

    /// <summary>
    /// The program must arrive at the same text: upper-case hex of the SHA-256 of an update request
    /// that holds just the placements, in their order. A change to that message or to the order
    /// makes saves with a basis fail.
    /// </summary>
    private static string HashOf(IEnumerable<Api.RoomFurniturePlacement> placements) =>
        Convert.ToHexString(SHA256.HashData(new Api.RoomFurniturePlacementsUpdateRequest { Placements = { placements } }.ToByteArray()));

    private static void Require(bool holds, string message)
    {
        if (!holds)
            throw new RefusedException(ErrorCode.RoomRefused, message);
    }

    private void Check(Dictionary<long, long> owned, IReadOnlyList<Api.RoomFurniturePlacement> placements)
    {
        // Comes first because it proves that each piece is in the catalogue, which CategoryOf
        // below takes for granted. Owned lists won pieces only, so others fall back to their free
        // count. With a limit of 4, 1 free and 2 won, 3 may stand in the room; if none was won, 1
        // may.
        foreach (var (id, count) in placements.CountBy(placement => placement.FurnitureId))
            Require(
                catalogue.Find(id) is { } piece && count <= Math.Min(piece.Limit, owned.GetValueOrDefault(id, piece.Free)),
                "The room holds furniture that you do not have, or too many of one kind."
            );
        var byIsSurface = placements.ToLookup(placement => CategoryOf(placement).Group == Group.Other);
        var pieces = byIsSurface[false].ToList();
        Require(pieces.Count <= MaxPieces, $"A room holds {MaxPieces} pieces at most.");
        // Counts per category, and categories that are absent are not counted, so a room may lack
        // a wallpaper but not have two.
        Require(byIsSurface[true].CountBy(CategoryOf).All(slot => slot.Value == 1), "A room has one wallpaper, carpet, window, garden and view.");
        // Instance ids must differ among the pieces, as others refer to them as parents. Surfaces
        // are exempt from this and from the checks of position.
        Require(
            pieces.DistinctBy(placement => placement.InstanceId).Count() == pieces.Count && pieces.All(IsPlacementValid),
            "A piece stands where it cannot."
        );
    }

    private FurnitureCategory CategoryOf(Api.RoomFurniturePlacement placement) => catalogue.CategoryOf(catalogue.Find(placement.FurnitureId)!);

    /// <summary>
    /// Positions reach 6 metres to either side and up, but not below the floor. A piece cannot be
    /// its own parent. Furniture of the floor group needs location 0, any other group a location
    /// from 2 to 4.
    /// </summary>
    private bool IsPlacementValid(Api.RoomFurniturePlacement placement) =>
        placement
            is {
                InstanceId: > 0 and <= int.MaxValue,
                Direction: >= 0 and < 8,
                Mode: >= 0 and <= int.MaxValue,
                PositionX: >= -MaxCoordinate and <= MaxCoordinate,
                PositionY: >= 0 and <= MaxCoordinate,
                PositionZ: >= -MaxCoordinate and <= MaxCoordinate
            }
        && placement.ParentInstanceId != placement.InstanceId
        && (CategoryOf(placement).Group == Group.Floor ? placement.Location == 0 : placement.Location is >= 2 and <= 4);
}

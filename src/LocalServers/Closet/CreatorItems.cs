/*
 * Stores items made by users as protobuf blobs in creator_items and offers the bases from which
 * they are made. Create and Change load or build an item, let the caller's delegate edit it, and
 * then pass it to Save, which writes the item and gives its maker the colours. A delegate refuses
 * by throwing, which skips Save. The items table that Save fills is created by the schema of
 * Looks, so that schema must be in place too.
 */
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using CreatorBase = Tesmira.Tesmira.Api.AvatarCreatorBaseAllListResponse.Types.CreatorBase;

namespace Tesmira.LocalServers;

/// <summary>Items that users have made from those of the catalogue. Everybody sees them; their makers own and change them.</summary>
[Schema(
    "creator-items-1",
    "CREATE TABLE creator_items (id INTEGER PRIMARY KEY, maker TEXT NOT NULL REFERENCES users (id), item BLOB NOT NULL) STRICT"
)]
internal sealed class CreatorItems(Database database, Catalogue catalogue, TimeProvider time, ServerOptions options)
{
    /// <summary>Far above the ids of the catalogue.</summary>
    private const int FirstId = 900_000;

    /// <summary>One for each body of each row of "creator-bases". A base has the id of its item.</summary>
    public IReadOnlyList<CreatorBase> Bases { get; } =
    [
        .. from row in MasterTable.Read<BaseRow>(options, "creator-bases")
        from set in catalogue.Master.PartsSets
        where set.CodeName.StartsWith(row.Code + "_", StringComparison.Ordinal)
        select new CreatorBase
        {
            // The underscore in the filter keeps codes apart: "A1" matches "A1_x" but not "A10_x".
            // Parameters such as "a=1 b=2" become two entries with one value each, so each pair
            // needs its equals sign.
            Id = set.Id,
            BasePartsSetId = set.Id,
            Name = row.Name,
            VariantParams =
            {
                row
                    .Parameters.Split(' ')
                    .Select(pair => pair.Split('='))
                    .Select(pair => new Api.VariantParam { Type = pair[0], Values = { pair[1] } }),
            },
        },
    ];

    public List<Api.Creator> All() => database.Read(connection => connection.Select("SELECT item FROM creator_items ORDER BY id", Read));

    /// <summary>Null if no creator item has this id.</summary>
    public Api.Creator? Find(int id) =>
        database.Read(connection => connection.Select("SELECT item FROM creator_items WHERE id = ?1", Read, id)).FirstOrDefault();

    /// <summary>Refuses an item of somebody else.</summary>
    public Api.Creator Of(User maker, int id) =>
        database
            .Read(connection => connection.Select("SELECT item FROM creator_items WHERE id = ?1 AND maker = ?2", Read, id, maker.Id))
            .FirstOrDefault()
        ?? throw new RefusedException(ErrorCode.NotFound, $"You have made no item {id}.");

    public Api.Creator Create(User maker, int baseId, Action<Api.Creator> describe) =>
        database.Write(connection =>
        {
            var basis =
                Bases.FirstOrDefault(set => (int)set.Id == baseId) ?? throw new RefusedException(ErrorCode.NotFound, $"There is no base {baseId}.");
            // The first item gets id 900000, the next 900001. The base is cloned because describe
            // edits the parameters in place, and Bases is shared by all later calls.
            var item = new Api.Creator
            {
                Id = (ulong)connection.Select("SELECT IFNULL(MAX(id) + 1, ?1) FROM creator_items", row => row.GetInt32(0), FirstId)[0],
                BasePartsSetId = basis.BasePartsSetId,
                Category = catalogue.Master.PartsSets.First(set => set.Id == basis.BasePartsSetId).Category,
                StartDate = Timestamp.FromDateTimeOffset(time.GetUtcNow()),
                IsEditable = true,
                VariantParams = { basis.Clone().VariantParams },
            };
            describe(item);
            return Save(maker, item);
        });

    public Api.Creator Change(User maker, int id, Action<Api.Creator> change) =>
        database.Write(_ =>
        {
            // Of refuses items of other makers, so Save cannot replace somebody else's row or
            // change its maker. It parses a fresh object from the blob, so edits made before a
            // refusal are lost with it.
            var item = Of(maker, id);
            change(item);
            return Save(maker, item);
        });

    private static Api.Creator Read(Microsoft.Data.Sqlite.SqliteDataReader row) => Api.Creator.Parser.ParseFrom(row.GetFieldValue<byte[]>(0));

    /// <summary>
    /// Runs inside the Write of Create or Change, so it relies on the database allowing nested
    /// writes.
    /// </summary>
    private Api.Creator Save(User maker, Api.Creator item) =>
        database.Write(connection =>
        {
            var id = (int)item.Id;
            connection.Execute("INSERT OR REPLACE INTO creator_items VALUES (?1, ?2, ?3)", id, maker.Id, item.ToByteArray());
            // Colours are numbered from 1 and stored as text: three closet colours give the maker
            // rows "1", "2" and "3". OR IGNORE keeps the date of a colour that the maker already
            // has.
            for (var color = 1; color <= item.ClosetColors.Count; color++)
                connection.Execute("INSERT OR IGNORE INTO items VALUES (?1, ?2, ?3, ?4)", maker.Id, id, $"{color}", $"{time.GetUtcNow():O}");
            return item;
        });

    private sealed record BaseRow(string Code, string Name, string Parameters);
}

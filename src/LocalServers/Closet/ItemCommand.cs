namespace Tesmira.LocalServers;

/// <summary>Lets a journey give its user an item, in its first colour, without winning or buying it: "servers item 5112".</summary>
internal sealed class ItemCommand(Database database, Catalogue catalogue, TimeProvider time) : IFeature
{
    public void Map(Routes routes) => routes.Commands.Add("item", (User user, int id) => Give(user, id));

    private void Give(User user, int id)
    {
        if (!catalogue.Contains(id))
            throw new RefusedException(ErrorCode.NotFound, $"There is no item {id}.");
        database.Write(connection =>
            connection.Execute("INSERT OR IGNORE INTO items VALUES (?1, ?2, '1', ?3)", user.Id, id, $"{time.GetUtcNow():O}")
        );
    }
}

/*
 * Holds the list of world emotes as an authored asset and loads it from its bundle. The caller
 * passes in the unloader and the cancellation token.
 */
namespace Tesmira.Features;

/// <summary>The emotes that are offered in worlds.</summary>
public sealed class WorldEmoteMaster : DataAsset
{
    [Authored]
    public List<WorldEmote> Emotes { get; private set; } = [];
}

/// <summary>
/// Pairs an emote's id with its thumbnail and with the parts set that grants it.
/// </summary>
public sealed class WorldEmote
{
    [Authored]
    public int Id { get; private set; }

    [Authored]
    public string Thumbnail { get; private set; } = "";

    /// <summary>The item that grants it.</summary>
    [Authored]
    public int PartsSetId { get; private set; }
}

public static class EmoteResources
{
    extension(MyResources)
    {
        // The result can be null, so a caller has to handle a missing master.
        public static Task<WorldEmoteMaster?> LoadWorldEmoteMasterAsync(AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<WorldEmoteMaster>(
                MyResources.Root + "Parameters/WorldEmote/WorldEmoteMaster.asset",
                unLoader,
                cancellationToken
            );
    }
}

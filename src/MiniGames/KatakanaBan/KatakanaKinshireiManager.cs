namespace Tesmira.MiniGames.KatakanaKinshirei;

public sealed class KatakanaKinshireiInitializer : MiniGameInitializer<KatakanaKinshireiManager>;

public sealed class KatakanaKinshireiManager : PartyManager<KatakanaKinshireiRules>
{
    protected override string StagePrefabPath => "Prefabs/KatakanaKinshireiStage.prefab";

    protected override async Task<KatakanaKinshireiRules> CreateGameAsync(Party party, Roster roster) =>
        new(party, (await LoadListAsync<AssetOdai>("TextAssets/odai.json")).Odai.Filled("odai"));

    private sealed record AssetOdai(string[]? Odai);
}

/*
 * Sets up a match: loads the themes, builds the rules around them and feeds the chat to Judge,
 * through which a questioner's own message can end the turn.
 */
namespace Tesmira.MiniGames.KatakanaKinshirei;

public sealed class KatakanaKinshireiInitializer : MiniGameInitializer<KatakanaKinshireiManager>;

public sealed class KatakanaKinshireiManager : PartyManager<KatakanaKinshireiRules>
{
    [Inject]
    private readonly ChatService _chatService;

    protected override string StagePrefabPath => "Prefabs/KatakanaKinshireiStage.prefab";

    protected override async Task<KatakanaKinshireiRules> CreateGameAsync(Party party, Roster roster)
    {
        var rules = new KatakanaKinshireiRules(party, (await LoadListAsync<AssetOdai>("TextAssets/odai.json")).Odai.Filled("odai"));
        // Resent messages are left out, or old chat would count as guesses or slips in the current
        // turn.
        _chatService
            .OnAddData.Where(static message => message is { IsResent: false, ContentType: ChatContentType.Streamer or ChatContentType.Viewer })
            .Subscribe(comment => rules.Judge(comment.PumloId, comment.Content))
            .RegisterTo(Lifetime);
        return rules;
    }

    private sealed record AssetOdai(string[]? Odai);
}

/*
 * Turns the server's list of team battle results into the entities that the result screen uses.
 * ConvertToEntityDict reads each element with the inherited GetResponse and passes it through
 * ToEntity; the made-up results take the same last step, so they exercise the same mapping. A null
 * element keeps its place as a null entry, which readers of the list must expect. An element that
 * does not fit the type throws a JsonException, and then no result of the battle is converted.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>One player's outcome of a team battle.</summary>
public sealed class DGSTeamBattleResult : DGSSchema<DGSTeamBattleResult>
{
    public string? UserId { get; set; }
    public int Score { get; set; }

    /// <summary>Fish other than bosses.</summary>
    public int ZakoGetCount { get; set; }
    public int BossResultCount { get; set; }
    public float BossPhaseGetPercent { get; set; }
    public int BossPhaseReachTime { get; set; }
    public bool IsWin { get; set; }
    /// <summary>
    /// Goes into the battle's info, next to IsWin, while HasLeft is handed to the entity itself.
    /// The two must not be swapped.
    /// </summary>
    public bool HasRivalLeft { get; set; }
    public bool HasLeft { get; set; }
    public string? IconUrl { get; set; }
    public int WinCount { get; set; }
    public float MemberNumExpRatio { get; set; }
    /// <summary>
    /// Becomes PrevLevel, with Level as CurrentLevel. A rise shows as a difference between them, as
    /// in the made-up results, where player 2 goes from 2 to 3.
    /// </summary>
    public int BeforeLevel { get; set; }
    public int Level { get; set; }
    public int AddExp { get; set; }
    public long Exp { get; set; }
    public long NeedExp { get; set; }
    public List<RewardData>? FeatureRewardList { get; set; }
    public List<RewardData>? ReceivedRewardList { get; set; }
    /// <summary>
    /// Null and empty mean the same here: ToEntity passes on null for both, so that a reader needs
    /// only a null check.
    /// </summary>
    public List<Location>? UnlockLocationList { get; set; }

    /// <summary>The results by team, of which only the player's own, 0, is sent. Null when there are none.</summary>
    public static Dictionary<int, List<TeamBattleResultEntity?>>? ConvertToEntityDict(JsonNode? container) =>
        container is JsonArray { Count: > 0 } results ? new() { [0] = [.. results.Select(result => GetResponse(result)?.ToEntity())] } : null;

    /// <summary>One to four made-up results, for trying the result screen.</summary>
    public static Dictionary<int, List<TeamBattleResultEntity?>> CreateMockTeamBattleResultEntityDict(bool isWin) =>
        new()
        {
            [0] =
            [
                .. Enumerable
                    .Range(1, App.Random.Range(1, 5))
                    .Select(n =>
                        new DGSTeamBattleResult
                        {
                            UserId = $"player-{n}",
                            IsWin = isWin,
                            WinCount = n,
                            Score = 1200 * n,
                            ZakoGetCount = 3 * n,
                            BossResultCount = n % 2,
                            BossPhaseGetPercent = 10 * n,
                            BossPhaseReachTime = 90_000,
                            MemberNumExpRatio = 1,
                            BeforeLevel = n,
                            Level = n + 1,
                            AddExp = 150,
                            Exp = 50,
                            NeedExp = 200,
                        }.ToEntity()
                    ),
            ],
        };

    /// <summary>
    /// The arguments of TeamBattleResultInfo go by position, and Score, ZakoGetCount and
    /// BossResultCount are all int, so the compiler would not notice if they changed places. A new
    /// property of the payload reaches the screen only once it is mapped here.
    /// </summary>
    private TeamBattleResultEntity ToEntity() =>
        new(
            UserId,
            IconUrl,
            new VodoUserLevel
            {
                PrevLevel = BeforeLevel,
                CurrentLevel = Level,
                CurrentExp = Exp,
                NeedExp = NeedExp,
                EarnExp = AddExp,
            },
            new TeamBattleResultInfo(
                IsWin,
                WinCount,
                BossPhaseGetPercent,
                BossPhaseReachTime,
                Score,
                ZakoGetCount,
                BossResultCount,
                MemberNumExpRatio,
                HasRivalLeft
            ),
            ToEntities(FeatureRewardList),
            ToEntities(ReceivedRewardList),
            UnlockLocationList is [_, ..] ? UnlockLocationList.ConvertAll(LocationEntity.FromUnlocked) : null,
            HasLeft
        );

    /// <summary>
    /// A missing list becomes an empty one, unlike the unlocked locations, so rewards can be looped
    /// over without a null check. Both reward lists get the same flags and are told apart only by
    /// where the entity holds them.
    /// </summary>
    private static List<RewardDataEntity> ToEntities(List<RewardData>? rewards) =>
        rewards?.ConvertAll(reward => new RewardDataEntity(reward, isFeature: true, isReceived: true)) ?? [];
}

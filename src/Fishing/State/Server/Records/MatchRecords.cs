/*
 * Holds the replies of a match, from its creation through phase changes to the result of a catch,
 * and the address reply for a dedicated game server. Four replies derive from MatchPhaseResponse,
 * which receives the phase as two flat fields and offers them as one LocationPhase.
 * MatchFishResponse stands apart, with its own location and phase ids and a nullable Fish.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>A reply that names the phase of a match.</summary>
public class MatchPhaseResponse : IResponse
{
    /// <summary>
    /// This id and the category below are what the JSON carries; CurrentLocationPhase is derived
    /// from them.
    /// </summary>
    public int CurrentLocationPhaseId { get; set; }
    public string? CurrentLocationPhaseCategory { get; set; }

    /// <summary>
    /// Kept out of the JSON because it repeats the two fields above. Each read builds a new object,
    /// so a change made to the returned phase is lost; set the two fields instead. An id of 3 with
    /// no category gives a phase whose GetPhaseCategory is 0.
    /// </summary>
    [JsonIgnore]
    public LocationPhase CurrentLocationPhase => new() { LocationPhaseId = CurrentLocationPhaseId, PhaseCategory = CurrentLocationPhaseCategory };
}

public sealed class MatchCreateResponse : MatchPhaseResponse
{
    public BossGaugeInfo? BossGaugeInfo { get; set; }
    /// <summary>
    /// May be null, so check it before placing shadows; the get and update replies carry the same
    /// kind of list.
    /// </summary>
    public List<FishShadow>? FishShadow { get; set; }
}

public sealed class MatchGetResponse : MatchPhaseResponse
{
    public int LocationId { get; set; }
    public List<FishShadow>? FishShadow { get; set; }
}

public sealed class MatchUpdateResponse : MatchPhaseResponse
{
    public List<FishShadow>? FishShadow { get; set; }
}

public sealed class MatchLocationPhaseListResponse : MatchPhaseResponse
{
    public int LocationId { get; set; }
    public List<LocationPhase>? LocationPhaseList { get; set; }
    /// <summary>
    /// Gauge and boost come with the phase list, so one reply can refresh all three.
    /// </summary>
    public BossGaugeInfo? BossGaugeInfo { get; set; }
    public BossBoostInfo? BossBoostInfo { get; set; }
}

public sealed class FishShadow
{
    public int FishShadowId { get; set; }
    public string? ShadowSize { get; set; }
    public string? ShadowColor { get; set; }
    public float HitDuration { get; set; }
    public int FeintNum { get; set; }
    public float Speed { get; set; }
    public float StayingTime { get; set; }
    public long MedalNum { get; set; }
    /// <summary>
    /// Kept apart from MedalNum, so the two can differ for one shadow.
    /// </summary>
    public long CurrentMedalNum { get; set; }
}

/// <summary>
/// Does not derive from MatchPhaseResponse: its phase id is called LocationPhaseId and comes
/// without a category, so CurrentLocationPhase is not available here.
/// </summary>
public sealed class MatchFishResponse : IResponse
{
    public long LatestMedalNum { get; set; }
    public bool Caught { get; set; }
    public int LatestOrbNum { get; set; }
    public int LocationId { get; set; }
    public int LocationPhaseId { get; set; }
    public int LocationPhaseTime { get; set; }
    public bool IsChance { get; set; }
    /// <summary>
    /// Nullable, so test it together with Caught before reading the fish.
    /// </summary>
    public Fish? FishInfo { get; set; }

    [JsonPropertyName("resultId")]
    public string? ResultId { get; set; }

    /// <summary>
    /// A static factory on the response itself, not an override in an API class. The catch always
    /// succeeds and the fish's id, size, weight and medals are drawn anew on each call, while
    /// LatestMedalNum stays 100 and does not follow the drawn MedalNum.
    /// </summary>
    public static MatchFishResponse GetMockResponse() =>
        new()
        {
            Caught = true,
            LatestMedalNum = 100,
            FishInfo = new()
            {
                FishId = App.Random.Range(1, 20),
                Size = App.Random.Range(1, 200),
                Weight = App.Random.Range(1, 200),
                MedalNum = App.Random.Range(1, 200),
                WeightUpdated = true,
                SizeUpdated = true,
                MedalNumUpdated = true,
                NameLangKey = "fish_name_1",
            },
        };
}

public sealed class Fish
{
    public int FishId { get; set; }
    public string? NameLangKey { get; set; }
    public int Weight { get; set; }
    public int Size { get; set; }
    public long MedalNum { get; set; }
    /// <summary>
    /// The three flags are separate, so one catch can set any combination of them.
    /// </summary>
    public bool WeightUpdated { get; set; }
    public bool SizeUpdated { get; set; }
    public bool MedalNumUpdated { get; set; }
    public string? UserId { get; set; }

    /// <summary>
    /// One line of key=value pairs, starting for example "name=fish_name_1,weight=12,size=40". It
    /// leaves out FishId and UserId, and a null name prints as nothing after "name=".
    /// </summary>
    public override string ToString() =>
        $"name={NameLangKey},weight={Weight},size={Size},medal_num={MedalNum},weight_updated={WeightUpdated},size_updated={SizeUpdated},medal_num_updated={MedalNumUpdated}";
}

public sealed class DedicatedGameServerAllocateResponse : IResponse
{
    /// <summary>
    /// Nullable, and Port is 0 when the reply lacks it, so check both before connecting.
    /// </summary>
    public string? Address { get; set; }
    public int Port { get; set; }
}

/*
 * Holds the game's fixed values along with three settings that depend on the mode being played.
 * The campaign and team battle values are constants, while FishDepth, BiteDistance and BiteAngle
 * read a shared Geometry that SetGeometry overwrites. What a mode sets stays until the next call,
 * so each mode has to set all three. Code that serves both modes should read the properties, not
 * the constants.
 */
namespace Tesmira.Fishing;

/// <summary>The game's constants. Lengths are metres, angles degrees, cool times seconds.</summary>
public static class Defines
{
    public const float FishDepthCampaign = -0.2f;
    public const float FishDepthTeamBattle = -0.32f;
    public const float BuoyDepth = -0.05f;
    public const float BiteDistanceCampaign = 1.2f;
    public const float BiteDistanceTeamBattle = 1.2f;
    public const float BiteAngleCampaign = 90;
    public const float BiteAngleTeamBattle = 120;
    public const float CoolTimeCasting = 1;
    public const float CoolTimeBuoy = 0.5f;
    public const float CoolTimeUpBuoy = 1;
    public const float CoolTimeFightPlayerAnimation = 0.4f;

    /// <summary>How much of the count-down's animation has played when the boat may leave, from 0 to 1.</summary>
    public const float MarinaTriggerTimeCountdownAnimationEnd = 0.91f;
    public const int MedalGeneratorOpenRemainHours = 5;
    public const string VodoDevelopmentApiServer = VodoDedicatedGameService.ServerTypeKey;
    public const string VodoTutorialOpenedMediaId = "vodo_tutorial_opened_media_id";
    public const string VodoReturnToMarinaTutorial = "vodo_return_to_marina_tutorial";
    public const string VodoShowInviteRewardUp = "vodo_show_invite_rewardup";
    public const string VodoCurrentSeasonId = "vodo_current_season_id";
    public const int VodoDefaultTeamBattleAreaId = 1;
    /// <summary>
    /// In seconds, unlike the two limits below it, which are in milliseconds: 1000 there is one
    /// second.
    /// </summary>
    public const long GaugeHideTimeSecond = 30;
    public const long EndGameTimeMilliSecond = 1000;
    public const long ThreeMilliSecondsBeforeGameEnd = 4000;
    public const int ImageSize = 256;
    /// <summary>
    /// Rich-text markup, so a label that does not parse such tags would show it literally.
    /// </summary>
    public const string CoinTag = "<sprite name=\"Coin\">";

    public static readonly Color FontColorStandard = Color.White;
    /// <summary>
    /// Color takes parts from 0 to 1, so 8-bit values are divided by 255. The f matters: 63 / 255
    /// in whole numbers would be 0.
    /// </summary>
    public static readonly Color FontColorPositive = new(63 / 255f, 185 / 255f, 63 / 255f, 1);
    public static readonly Color FontColorNegative = new(235 / 255f, 68 / 255f, 90 / 255f, 1);
    public static readonly Color WhiteAlpha0 = new(1, 1, 1, 0);
    public static readonly Color WhiteAlpha1 = Color.White;

    /// <summary>
    /// Starts with the campaign's values, so a read before any SetGeometry works: BiteAngle then
    /// gives 90.
    /// </summary>
    private static readonly AppLocal<Geometry> OfMode = new(() => new());

    public static string UrlPurchaseMedalRateDetail => ConfigurationCdn.TesmiraPublicUrlPrefix + "faq/fishing_medals.html";
    public static float FishDepth => OfMode.Value.FishDepth;
    public static float BiteDistance => OfMode.Value.BiteDistance;

    /// <summary>The full angle of the cone in front of a fish's mouth in which it bites.</summary>
    public static float BiteAngle => OfMode.Value.BiteAngle;

    /// <summary>Each mode sets its own values when it starts.</summary>
    public static void SetGeometry(float fishDepth, float biteDistance, float biteAngle)
    {
        OfMode.Value.FishDepth = fishDepth;
        OfMode.Value.BiteDistance = biteDistance;
        OfMode.Value.BiteAngle = biteAngle;
    }

    /// <summary>
    /// The language follows a new "?", so the url must not have a query yet. "JA" adds "?lang=ja";
    /// null or empty leaves the url as it is.
    /// </summary>
    public static string GetURL(string url, string? language) => string.IsNullOrEmpty(language) ? url : $"{url}?lang={language.ToLowerInvariant()}";

    private sealed class Geometry
    {
        public float FishDepth = FishDepthCampaign;
        public float BiteDistance = BiteDistanceCampaign;
        public float BiteAngle = BiteAngleCampaign;
    }
}

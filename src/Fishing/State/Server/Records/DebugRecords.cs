/*
 * Gives each debug call its own reply type, so that each can be bound to a request separately.
 * Seven are empty and implement IResponse directly, six take their content from SuccessResponse,
 * and only the time reply declares data of its own.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

public sealed class DebugAlpha1InitResponse : IResponse;

public sealed class DebugFullGeneratorResponse : IResponse;

public sealed class DebugGrantItemResponse : IResponse;

public sealed class DebugGrantMedalResponse : IResponse;

public sealed class DebugInvitationResponse : IResponse;

public sealed class DebugUserFishingResponse : IResponse;

public sealed class DebugUserUpdateResponse : IResponse;

public sealed class DebugBannerResponse : SuccessResponse;

public sealed class DebugBossGaugeProgressResponse : SuccessResponse;

public sealed class DebugCollabBonusResponse : SuccessResponse;

public sealed class DebugGrantShipSkinResponse : SuccessResponse;

public sealed class DebugShopResponse : SuccessResponse;

public sealed class DebugTimeResponse : IResponse
{
    /// <summary>Unix seconds.</summary>
    public int CurrentTime { get; set; }
    /// <summary>
    /// Left as raw JSON, so its keys are not checked here and a reader must allow for absent ones.
    /// </summary>
    public JsonObject? Setting { get; set; }
}

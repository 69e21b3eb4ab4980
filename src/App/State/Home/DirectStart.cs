using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The live that a launch option for a direct start asks for.</summary>
public static class DirectStart
{
    extension(DirectStartLiveLaunchOptions)
    {
        /// <summary>Null for an option of another kind.</summary>
        public static LiveGameForPrepare? GetLiveGame(LaunchOption option) =>
            DirectPlayLiveGameLaunchOption.MatchType(option) && option.ParamDictionary.GetValueOrDefault("LiveGame") is string json
                ? Read(json)
                : null;

        /// <summary>Whether a live that is still on air is not the one that the option asks for.</summary>
        public static bool ShouldChangeMedia(LaunchOption option, Media media) =>
            DirectRandomCollabLiveLaunchOption.MatchType(option)
                ? media.CollabAcceptanceType != Media.CollabAcceptanceTypeRandom
                : DirectStartLiveLaunchOptions.GetLiveGame(option) is { } game && game.GameId != media.PlayingGameId;

        /// <summary>Null for an option that asks for no live, or for a game without saying which.</summary>
        public static MediaCreatePost? CreateMediaCreatePost(
            LaunchOption option,
            string userName,
            CollabConfig collabConfig,
            bool isAprilFool,
            bool isAgeRestricted
        )
        {
            var post = new MediaCreatePost("") { IsCollab = true, IsAgeRestricted = isAgeRestricted };
            if (DirectRandomCollabLiveLaunchOption.MatchType(option))
                return post with
                {
                    Title = Localizer.GetFormattedString(Label.AvatarHomeRandomCollabTitle, userName),
                    GuestsLimit = collabConfig.GetMaxCollabSettingNum(isAprilFool),
                    CollabAcceptanceType = Media.CollabAcceptanceTypeRandom,
                };
            return DirectStartLiveLaunchOptions.GetLiveGame(option) is { } game
                ? post with
                {
                    Title = Localizer.GetFormattedString(Label.AvatarHomeLiveGameTitle, game.Name),
                    GuestsLimit = collabConfig.GetMaxCollabSettingNum(),
                }
                : null;
        }
    }

    private static LiveGameForPrepare? Read(string json)
    {
        try
        {
            return ServerJson.Read<LiveGameForPrepare>(json);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}

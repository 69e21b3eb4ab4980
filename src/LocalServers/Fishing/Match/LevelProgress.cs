/*
 * Measures what a fight's experience changes for one angler by comparing their state before and
 * after it. Constructing the object takes the snapshot; Gain adds the experience and reports what
 * is new since then, and LevelInfo builds the level part of that reply. Each instance therefore
 * belongs to one angler and one fight.
 */
namespace Tesmira.LocalServers;

/// <summary>Gives an angler the experience of a fight, and tells what that has brought. Made before anything else of the fight is settled.</summary>
internal sealed class LevelProgress(FishingTables tables, SpotRow spot, Angler angler)
{
    /// <summary>
    /// Field initialisers run during construction, which fixes these values. The boat keys are
    /// copied into an array because a live view of the keys would already contain a new boat when
    /// Gain looks for the difference.
    /// </summary>
    private readonly (int Level, long Exp, int Best, long InvitationMedals, int[] Boats) _before = (
        angler.Season.Level,
        angler.Season.Exp,
        angler.BestLevel,
        angler.InvitationMedals,
        [.. angler.Boats.Keys]
    );

    public CatchResult Gain(double exp, int shadowId)
    {
        // Everything below reads the angler after this call, so it has to come first. Math.Round
        // takes halves to the even neighbour: 2.5 adds 2, 3.5 adds 4.
        var rewards = angler.GainExp((long)Math.Round(exp));
        // With a best level of 7 before and 9 now, this finds opened spots of levels 8 and 9, but
        // none of level 7.
        var opened = tables.Spots.Where(other => other.Level > _before.Best && angler.HasOpened(other));
        return new CatchResult(angler.Id, shadowId, Success: true)
        {
            LatestMedalNum = angler.Medals,
            LevelInfo = LevelInfo(rewards),
            UnlockedBetInfo = [.. angler.BetsAt(spot).Where(bet => bet.Level > _before.Best).Select(bet => bet.ToReply())],
            UnlockLocationList = [.. opened.Select(other => tables.Location(other, angler, angler))],
            UnlockedShipInfo = [.. angler.Boats.Keys.Except(_before.Boats).Select(boat => tables.Boat(boat, angler))],
        };
    }

    /// <summary>
    /// Must run after the experience is added, since only the before_ values come from the
    /// snapshot. The invitation reward is reported as its new total, not the difference: a rise
    /// from 100 to 150 sends 150, no rise sends 0.
    /// </summary>
    private object LevelInfo(List<(Reward Reward, bool IsFeatured)> rewards) =>
        new
        {
            before_level = _before.Level,
            before_exp = _before.Exp,
            level = angler.Season.Level,
            exp = angler.Season.Exp,
            need_exp = angler.LevelRow.Exp,
            medal_generator_max = angler.BankCapacity,
            exchange_coin_rate = tables.Rules.CoinRate,
            send_invite_reward_medal = angler.InvitationMedals > _before.InvitationMedals ? angler.InvitationMedals : 0,
            received_reward_medal = Reward.MedalsIn(rewards.Select(entry => entry.Reward)),
            next_level_reward_medal = Reward.MedalsIn(angler.NextRewards),
            next_level_reward_ship_skin = angler.NextBoat(),
            feature_reward_list = rewards.FindAll(entry => entry.IsFeatured).ConvertAll(entry => entry.Reward.ToReply()),
            received_reward_list = rewards.ConvertAll(entry => entry.Reward.ToReply()),
        };
}

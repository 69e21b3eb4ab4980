/*
 * Builds a small confirmation dialog whose callback ends the fishing, and shows it without waiting
 * for the answer. The wording depends on whether the current phase is a boss phase.
 */
namespace Tesmira.Fishing;

/// <summary>Asks the owner whether to end the trip for everybody.</summary>
public sealed class ReturnQuestion(
    PlayerManager playerManager,
    LocationManager locationManager,
    FishBehaviourManager fishManager,
    CommonDialog commonDialog
)
{
    public void Ask()
    {
        var isBoss = locationManager.CurrentPhaseCategory == PhaseCategory.Boss;
        var message = GameLocalizer.GetString(isBoss ? "common_message_for_returning_to_the_marina" : "fishing_area_label_end_fishing");
        // With no fighters the join gives an empty string, and the test below then leaves out the
        // extra line.
        var fighters = string.Join(", ", fishManager.FighterIds.Select(playerManager.GetNickName));
        if (fighters != "")
            message += "\n" + GameLocalizer.GetFormattedString("play_message_fish_on_line", fighters);
        var question = new DialogData(
            GameLocalizer.GetString("fishing_area_label_return_to_the_marina"),
            message,
            dialogSize: DialogSize.Small,
            callbacks: [playerManager.EndFishing]
        );
        commonDialog.ShowDialog(question, CancellationToken.None).Forget();
    }
}

namespace Tesmira.Fishing;

/// <summary>Asks the owner whether to end the trip for everybody.</summary>
public sealed class ReturnQuestion(PlayerManager playerManager, LocationManager locationManager, CommonDialog commonDialog)
{
    public void Ask()
    {
        var isBoss = locationManager.CurrentPhaseCategory == PhaseCategory.Boss;
        var question = new DialogData(
            GameLocalizer.GetString("fishing_area_label_return_to_the_marina"),
            GameLocalizer.GetString(isBoss ? "common_message_for_returning_to_the_marina" : "fishing_area_label_end_fishing"),
            dialogSize: DialogSize.Small,
            callbacks: [playerManager.EndFishing]
        );
        commonDialog.ShowDialog(question, CancellationToken.None).Forget();
    }
}

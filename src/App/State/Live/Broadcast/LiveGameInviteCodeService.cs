namespace Tesmira.Features;

/// <summary>Remembers the code with which the user was last invited to a game, also for the next run.</summary>
public sealed class LiveGameInviteCodeService(Preference preference)
{
    private string _code = "";

    public string GetInviteCode()
    {
        if (_code == "")
            _code = preference.GetString(PreferenceKey.LiveGameLastInviteCode);
        return _code;
    }

    public void SetInviteCode(string code)
    {
        _code = code;
        Store(code);
    }

    /// <summary>Deletes the stored code for the next run. This run still returns it.</summary>
    public void ClearInviteCode() => Store("");

    private void Store(string code)
    {
        preference.SetString(PreferenceKey.LiveGameLastInviteCode, code);
        preference.SyncSave();
    }
}

using System.Runtime.CompilerServices;

namespace Tesmira.Features;

/// <summary>Remembers which users have signed up on this device and have yet to play a first emote.</summary>
public sealed class AvatarEmoteTutorial(Preference preference)
{
    /// <summary>Outlives this object: every view that opens makes another.</summary>
    private static readonly AppLocal<StrongBox<bool>> Skipped = new(static () => new StrongBox<bool>());

    /// <summary>Whoever skips the lesson is not asked again before the next start of the program.</summary>
    public bool IsSkipped
    {
        private get => Skipped.Value.Value;
        set => Skipped.Value.Value = value;
    }

    public bool IsTutorialRequired(string pumloId) => !IsSkipped && IsListed(pumloId);

    /// <summary>Whether the user has yet to play a first emote.</summary>
    public bool IsListed(string pumloId) => Read().Contains(new(pumloId, Executed: false));

    public void RequestTutorial(string pumloId)
    {
        IsSkipped = false;
        var users = Read();
        if (!users.Exists(user => user.PumloId == pumloId))
            Save([.. users, new(pumloId, Executed: false)]);
    }

    public void Executed(string pumloId)
    {
        if (IsListed(pumloId))
            Save([.. Read().Select(user => user.PumloId == pumloId ? user with { Executed = true } : user)]);
    }

    private List<RequestTutorialUser> Read() =>
        preference.GetJson<StoredList<RequestTutorialUser>>(PreferenceKey.RequestGestureEmoteTutorialUserList)?.Target ?? [];

    private void Save(List<RequestTutorialUser> users)
    {
        preference.SetJson(PreferenceKey.RequestGestureEmoteTutorialUserList, new StoredList<RequestTutorialUser>(users));
        preference.SyncSave();
    }

    private sealed record RequestTutorialUser(string PumloId, bool Executed);
}

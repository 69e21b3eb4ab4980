/*
 * Keeps the world's values in one scope of the logger's environment, opened at construction and
 * ended by Dispose. The Update methods overwrite single values there and log nothing themselves.
 * LogMyAvatar does send events, and pairs them through the stored time of appearance.
 */
namespace Tesmira.Worlds;

/// <summary>Adds the world's state to analytics events while the world runs.</summary>
public sealed class WorldMetricsManager(EventLogger eventLogger) : IDisposable
{
    private readonly MetricsContextScope _scope = eventLogger.Environment.CreateScope();
    private double? _myAvatarAppearedTime;

    public void UpdateIsMatchStarted(bool isMatchStarted) => _scope.SetValue(EventEnvironmentValues.IsWorldMatchStarted, isMatchStarted);

    public void UpdateUserAmount(int usersAmount) => _scope.SetValue(EventEnvironmentValues.WorldUsersAmount, usersAmount);

    /// <summary>
    /// Null, for a user who isn't a member, equals no role, so all three flags turn false.
    /// </summary>
    public void UpdateMyMemberState(WorldMatchMember? member)
    {
        _scope.SetValue(EventEnvironmentValues.IsWorldOwner, member?.Role == WorldMatchMemberRole.Owner);
        _scope.SetValue(EventEnvironmentValues.IsWorldCollabUser, member?.Role == WorldMatchMemberRole.CollabUser);
        _scope.SetValue(EventEnvironmentValues.IsWorldVisitor, member?.Role == WorldMatchMemberRole.Visitor);
    }

    /// <summary>Logs each appearance of the user's avatar once, and its disappearance with the time between.</summary>
    public void LogMyAvatar(bool isThere, int gameId)
    {
        // Read as isThere == (time is not null): the stored time doubles as the "is there" flag,
        // so repeating a state logs nothing.
        if (isThere == _myAvatarAppearedTime is not null)
            return;
        // Appeared at 10 and gone at 25, it logs 15.
        if (_myAvatarAppearedTime is { } appeared)
            eventLogger.Log(EventLogs.WorldDisappearAvatar, (gameId, (float)(App.Time.UnscaledNow - appeared)));
        else
            eventLogger.Log(EventLogs.WorldAppearAvatar);
        _myAvatarAppearedTime = isThere ? App.Time.UnscaledNow : null;
    }

    public void Dispose() => _scope.Dispose();
}

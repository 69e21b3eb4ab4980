namespace Tesmira.Worlds;

/// <summary>What analytics events may say about the world, for as long as it runs.</summary>
public sealed class WorldMetricsManager(IEventLogger eventLogger) : IDisposable
{
    private readonly MetricsContextScope _scope = eventLogger.Environment.CreateScope();

    public void UpdateIsMatchStarted(bool isMatchStarted) => _scope.SetValue(EventEnvironmentValues.IsWorldMatchStarted, isMatchStarted);

    public void UpdateUserAmount(int usersAmount) => _scope.SetValue(EventEnvironmentValues.WorldUsersAmount, usersAmount);

    public void UpdateMyMemberState(WorldMatchMember? member)
    {
        _scope.SetValue(EventEnvironmentValues.IsWorldOwner, member?.Role == WorldMatchMemberRole.Owner);
        _scope.SetValue(EventEnvironmentValues.IsWorldCollabUser, member?.Role == WorldMatchMemberRole.CollabUser);
        _scope.SetValue(EventEnvironmentValues.IsWorldVisitor, member?.Role == WorldMatchMemberRole.Visitor);
    }

    public void Dispose() => _scope.Dispose();
}

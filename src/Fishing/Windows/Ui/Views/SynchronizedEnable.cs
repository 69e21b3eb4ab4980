namespace Tesmira.Fishing;

/// <summary>Shows viewers what the owner sees. Guests are not synchronised.</summary>
public sealed class SynchronizedEnable : SynchronizedEnableCommon
{
    public void SetEnableBehaviour(RoleType role)
    {
        if (role is RoleType.Owner or RoleType.Audience)
            SetEnableBehaviour(isChaiseHost: role == RoleType.Audience);
    }
}

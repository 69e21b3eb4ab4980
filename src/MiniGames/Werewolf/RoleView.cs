using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfRole;

namespace Tesmira.MiniGames.OneNightWerewolf;

/// <summary>A role's image and name. After the bandit's swap it shows the card that the player holds now, and the dealt one small.</summary>
public sealed class RoleView : Component
{
    /// <summary>The images of the four roles that are dealt.</summary>
    [Authored]
    private readonly List<Sprite> _pictures = [];

    [Authored]
    private readonly Image _rolePicture;

    [Authored]
    private readonly Image _dealtPicture;

    [Authored]
    private readonly TextGraphic _roleName;

    public void Show(OneNightWerewolfRole role)
    {
        Owner.Active = role != None;
        if (role == None)
            return;
        var (dealt, held) = role switch
        {
            BanditWerewolf => (Bandit, Werewolf),
            BanditVillager => (Bandit, Villager),
            BanditProphet => (Bandit, Prophet),
            WerewolfBandit => (Werewolf, Bandit),
            VillagerBandit => (Villager, Bandit),
            ProphetBandit => (Prophet, Bandit),
            _ => (role, role),
        };
        _rolePicture.Sprite = _pictures[(int)held];
        _dealtPicture.Sprite = _pictures[(int)dealt];
        _dealtPicture.Owner.Active = dealt != held;
        _roleName.Localize($"role_{held}");
    }
}

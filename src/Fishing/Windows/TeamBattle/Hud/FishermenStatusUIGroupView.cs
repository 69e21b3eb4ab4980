/*
 * Shows the state of each player on the boat in a fixed set of slots. The group view must be
 * initialized first, which frees the slots; SetupPlayerUI then writes a player's id into the slot
 * at their index. Later calls name the player by that id, and SlotOf finds the slot to pass them
 * on to. Each slot switches between two looks: the casts left, and the attack gauge with its tap
 * sign during a fight.
 */
namespace Tesmira.Fishing;

/// <summary>One player's attribute, casts left, attack gauge, and the sign that prompts for a tap.</summary>
public sealed class FishermanStatusUI : Component
{
    private const float OtherPlayerScale = 0.65f;

    [Authored]
    private readonly SceneObject _recastTimer;

    [Authored]
    private readonly Image _recastTimerImage;

    [Authored]
    private readonly SceneObject _fukidashi;

    [Authored]
    private readonly TextGraphic _fukidashiText;

    [Authored]
    private readonly Image _attributeImage;

    [Authored]
    private readonly SceneObject _ownMark;

    [Authored]
    private readonly SceneObject _tap;

    [Authored]
    private readonly Animator _tapAnimator;

    /// <summary>Empty while the slot is free.</summary>
    public string PumloId { get; set; } = "";

    /// <summary>
    /// Hides the slot and clears its id, so calls for its former player no longer find it. The
    /// attribute image and the cast count keep their old content, so whoever fills the slot again
    /// must set both.
    /// </summary>
    public void Initialize()
    {
        _tapAnimator.Enabled = false;
        _tap.Active = false;
        SetActiveRecastTimerObj(false);
        _ownMark.Active = false;
        Owner.Active = false;
        PumloId = "";
        ResetTimer();
    }

    public void MarkAsOwn() => _ownMark.Active = true;

    public void ResetTimer() => SetFillAmount(0);

    public void SetFillAmount(float fillAmount) => _recastTimerImage.FillAmount = fillAmount;

    /// <summary>
    /// The sign is full size and animated for the user, but still and at 0.65 for others. Scale and
    /// animator are set on each call, because a slot can pass from one kind of player to the other.
    /// </summary>
    public void EnableTapObj(bool isSelfPlayer)
    {
        _tap.Active = true;
        _tap.LocalScale = new(isSelfPlayer ? 1 : OtherPlayerScale);
        _tapAnimator.Enabled = isSelfPlayer;
    }

    public void SetFukidashiText(int remainCastCount) => _fukidashiText.LocalizeFormatted("common_cast_count", remainCastCount);

    public void SetAttributeImage(Sprite? sprite) => _attributeImage.ShowOrHide(sprite);

    public void SetActiveUIObj(bool isActive) => Owner.Active = isActive;

    /// <summary>During a fight the call to tap has the place of the casts left.</summary>
    public void SetActiveRecastTimerObj(bool isActive)
    {
        _recastTimer.Active = isActive;
        _fukidashi.Active = !isActive;
    }

    public void SetActiveTapObject(bool isActive) => _tap.Active = isActive;
}

/// <summary>A slot for each seat on the boat. A call for a player without one does nothing.</summary>
public sealed class FishermenStatusUIGroupView : Component
{
    [Authored(Count = CutSceneUtility.Slots)]
    public List<FishermanStatusUI> FishermanStatusUIList { get; private set; } = [];

    public void Initialize() => FishermanStatusUIList.ForEach(slot => slot.Initialize());

    public void SetupPlayerUI(string? pumloId, int playerIndex)
    {
        // An index outside the list, negative ones included, yields no slot, and the player is
        // left out.
        if (!string.IsNullOrEmpty(pumloId) && FishermanStatusUIList.ElementAtOrDefault(playerIndex) is { } slot)
        {
            slot.PumloId = pumloId;
            slot.Owner.Active = true;
        }
    }

    public void MarkAsOwn(string pumloId) => SlotOf(pumloId)?.MarkAsOwn();

    public void EnableTapObj(string pumloId, bool isSelfPlayer) => SlotOf(pumloId)?.EnableTapObj(isSelfPlayer);

    /// <summary>
    /// Does more than the slot's own ResetTimer: it also hides the tap sign, since an empty gauge
    /// means that the player can't attack yet.
    /// </summary>
    public void ResetTimer(string pumloId)
    {
        SlotOf(pumloId)?.ResetTimer();
        DisableTapObject(pumloId);
    }

    public void SetFukidashiText(string pumloId, int remainCount) => SlotOf(pumloId)?.SetFukidashiText(remainCount);

    public void SetFillAmount(string pumloId, float fillAmount) => SlotOf(pumloId)?.SetFillAmount(fillAmount);

    public void SetAttributeImage(string pumloId, Sprite? sprite) => SlotOf(pumloId)?.SetAttributeImage(sprite);

    public void OnFightStart(string pumloId, FishHit fishHit)
    {
        // A failed hit starts no fight, so the casts left stay in view.
        if (fishHit.Success)
            EnableRecastTimer(pumloId);
    }

    public void EnableRecastTimer(string pumloId) => SlotOf(pumloId)?.SetActiveRecastTimerObj(true);

    public void DisableRecastTimer(string pumloId) => SlotOf(pumloId)?.SetActiveRecastTimerObj(false);

    /// <summary>
    /// Hides the slot but keeps its id, so it is still found and updated while out of sight.
    /// </summary>
    public void DisablePlayerUI(string pumloId) => SlotOf(pumloId)?.SetActiveUIObj(false);

    public void DisableTapObject(string pumloId) => SlotOf(pumloId)?.SetActiveTapObject(false);

    private FishermanStatusUI? SlotOf(string pumloId)
    {
        foreach (var slot in FishermanStatusUIList)
            if (slot.PumloId == pumloId)
                return slot;
        return null;
    }
}

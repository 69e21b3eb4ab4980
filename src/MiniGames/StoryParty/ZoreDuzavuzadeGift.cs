namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>The story's props: the answerer's microphone, crackers or a weight after the vote, and flowers at the end.</summary>
public sealed class ZoreDuzavuzadeGift : Component
{
    private const int HundredTon = 9;
    private const int Cracker = 63;
    private const int Dandelion = 249;
    private const int FlowerCrown = 250;
    private const int Mic = 816;

    private string? _speaker;

    private GiftProps Props => Owner.Require<GiftProps>();

    /// <summary>Null takes the microphone away.</summary>
    public void GiveMicTo(string? pumloId)
    {
        if (pumloId == _speaker)
            return;
        Props.Remove(Mic);
        // A player whose avatar is playing an emote gift can't hold the microphone.
        _speaker = pumloId is null || Props.Gifts.IsPlayingEmoteGift(pumloId) ? null : pumloId;
        Props.Wear(Mic, _speaker, "ACC_RightPalm");
    }

    public void Cheer()
    {
        foreach (var x in new[] { -0.2f, 0, 0.2f })
            Props.Place(Cracker, new Vector3(x, 1.16f, Finale.BehindPlayers));
    }

    public void DropWeightOn(string? pumloId)
    {
        if (Props.FindAvatar(pumloId) is not { } avatar || Props.Place(HundredTon, default) is not { } weight)
            return;
        weight.Position = new Vector3(avatar.Position.X, 3, avatar.Position.Z - 0.05f);
        weight.Angles = new Vector3(15, -180, 0);
        weight.Get<RigidBody>()?.Drag = 10;

        var hits = weight.GetOrAdd<GiftCollisionDetector>().OnCollisionEnter;
        hits.Where(static other => other.Owner.Name == GiftController.HeadColliderName)
            .Subscribe(_ => weight.Find("Impact")?.Active = true)
            .AddTo(weight);
        // After that it falls through the gifts' invisible table, as it does when a viewer sends it.
        hits.Where(static other => other.Owner.Name == GiftController.GiftTableName)
            .Subscribe(_ =>
            {
                foreach (var collider in weight.GetAllBelow<Collider>())
                    collider.Enabled = false;
            })
            .AddTo(weight);
    }

    public void Crown(string? pumloId, bool hasWon) => Props.Wear(hasWon ? FlowerCrown : Dandelion, pumloId, "ACC_FrontCenterHair");

    public void Celebrate(IEnumerable<string?> winners, CancellationToken cancel) => Props.Celebrate(winners, cancel);

    public void Clear() => Props.Remove(HundredTon, Cracker, Dandelion, FlowerCrown);
}

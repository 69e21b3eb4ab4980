namespace Tesmira.MiniGames.ZireZarudi;

/// <summary>Confetti, fireworks, sparklers and wearable gifts for the quiz.</summary>
public sealed class QuizCelebration : Component
{
    private const int FireworksMedium = 17;
    private const int FireworksLarge = 18;
    private const int BridalShower = 388;
    private const int StarMine = 764;
    private const int EditionWaves = 3;
    private const float EditionInterval = 10;

    /// <summary>They burst as discs behind the players: balls would reach in front of them and hide their faces.</summary>
    private const float FireworksDepth = 0.2f;

    /// <summary>The gifts that all players wear, by the stage that they have reached.</summary>
    private static readonly (int Stage, int GiftId, string Locator)[] WearableGifts =
    [
        (0, 249, "ACC_FrontCenterHair"),
        (1, 518, "ACC_BackLeftHair"),
        (2, 57, "ACC_FrontCenterHair"),
        (3, 555, "ACC_CenterEye"),
        (4, 605, "ACC_Hips"),
        (5, 742, "ACC_FrontCenterHair"),
        (5, 171, "ACC_CenterEye"),
    ];

    /// <summary>The gifts that this edition adds whenever a stage or the game is cleared.</summary>
    [Authored]
    private readonly List<int> _editionGiftIds = [];

    private CancellationTokenSource? _running;

    private GiftProps Props => Owner.Require<GiftProps>();
    private CancellationToken UntilStopped
    {
        get
        {
            _running ??= CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
            return _running.Token;
        }
    }

    public void ClearStage(bool isPerfect, IReadOnlyList<string> players)
    {
        Burst(isPerfect);
        SpawnEditionGifts();
        FireworksAsync(isPerfect, UntilStopped).Forget();
        if (isPerfect)
            Props.Celebrate(players, UntilStopped);
    }

    public void ClearGame(IReadOnlyList<string> players)
    {
        Props.Place(BridalShower, new Vector3(0, 2.4f, 0.3f));
        FireworksAsync(isLarge: true, UntilStopped).Forget();
        Props.Celebrate(players, UntilStopped);
        Props.Place(StarMine, new Vector3(0, 2, Finale.BehindPlayers))?.LocalScale = new Vector3(1, 1, FireworksDepth);
        Observable
            .Timer(TimeSpan.Zero, TimeSpan.FromSeconds(EditionInterval))
            .Take(EditionWaves)
            .Subscribe(_ => SpawnEditionGifts())
            .RegisterTo(UntilStopped);
    }

    public void NewRecord(IReadOnlyList<string> players)
    {
        FireworksAsync(isLarge: false, UntilStopped).Forget();
        Props.Celebrate(players, UntilStopped);
    }

    public void SpawnWearableGift(int stage, IEnumerable<string> wearers)
    {
        foreach (var wearer in wearers)
        foreach (var gift in WearableGifts.Where(gift => gift.Stage == stage))
            Props.Wear(gift.GiftId, wearer, gift.Locator);
    }

    public void Stop()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _running);
        Props.RemoveAll();
    }

    private async Task FireworksAsync(bool isLarge, CancellationToken cancel)
    {
        while (true)
        {
            Burst(isLarge);
            await App.Frame.Delay(App.Random.Range(0f, 2f), cancel);
        }
    }

    /// <summary>Fireworks burst where they are placed, so they are placed above the players' heads.</summary>
    private void Burst(bool isLarge)
    {
        var count = App.Random.Range(1, 4);
        for (var i = 0; i < count; i++)
            Props
                .Place(isLarge ? FireworksLarge : FireworksMedium, new Vector3(App.Random.Range(-0.7f, 0.7f), 1.7f, Finale.BehindPlayers))
                ?.LocalScale = new Vector3(1, 1, FireworksDepth);
    }

    /// <summary>They hover until the next stage, below the faces and above the board. Falling, they would vanish behind it.</summary>
    private void SpawnEditionGifts()
    {
        foreach (var giftId in _editionGiftIds)
            Props
                .Place(giftId, new Vector3(App.Random.Range(-0.25f, 0.25f), 1.2f + App.Random.Range(-0.05f, 0.05f), 0.2f), scale: 1.5f)
                ?.Get<RigidBody>()
                ?.Kinematic = true;
    }
}

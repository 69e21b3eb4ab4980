namespace Tesmira.Worlds;

/// <summary>Avatars that belong to nobody in the world: they show one of the servers' twelve sample users.</summary>
public sealed class SampleExtras(AvatarModerator.Factory factory, DebugTolvaneConfig debugConfig)
{
    private const int UserCount = 12;

    public static string GetRandomPumloId() => $"sample{App.Random.Range(0, UserCount):D20}";

    public AvatarModerator Create(string name, string pumloId)
    {
        var extra = factory.Create();
        extra.Owner.Name = name;
        debugConfig
            .AvatarLoadMode.Subscribe(mode =>
            {
                extra.ChangeLoadMode(mode == WorldAvatarLoadMode.Vrm ? AvatarLoadMode.Vrm : AvatarLoadMode.Original);
                extra.ReloadAvatarDirect(pumloId);
            })
            .AddTo(extra.Owner);
        return extra;
    }

    /// <summary>Keeps as many extras as there are users in the list, until the result is disposed. Only the count is compared.</summary>
    /// <param name="create">Gets the extras so far, and the user of the next.</param>
    public static IDisposable Mirror(
        Observable<Unit> onUpdated,
        Func<IReadOnlyList<string>> users,
        Func<List<AvatarModerator>, string, AvatarModerator> create
    )
    {
        var extras = new List<AvatarModerator>();
        return Disposable.Combine(onUpdated.Prepend(Unit.Default).Subscribe(_ => Resize(users())), Disposable.Create(() => Resize([])));

        void Resize(IReadOnlyList<string> userIds)
        {
            while (extras.Count > userIds.Count)
            {
                if (extras[^1] != null)
                {
                    extras[^1].Release();
                    extras[^1].Owner.Destroy();
                }

                extras.RemoveAt(extras.Count - 1);
            }

            while (extras.Count < userIds.Count)
                extras.Add(create(extras, userIds[extras.Count]));
        }
    }
}

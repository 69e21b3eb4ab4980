/*
 * Follows an avatar's VRM file through the app: shown in place of the look's items, found in the
 * cache and uploaded to a partner. The upload runs against local servers that a command makes
 * fail, and Analytics keeps what the host is told. RunToEnd drives the work that needs both frames
 * and real time.
 */
using System.Numerics;
using Engine;
using Tesmira.LocalServers;

namespace Tesmira.Features;

public sealed class VrmExportServiceTests
{
    [Fact]
    public void In_load_mode_Vrm_the_avatar_is_shown_from_its_file_and_follows_a_tracked_body()
    {
        using var stage = new TestStage();
        stage.Avatar.ChangeLoadMode(AvatarLoadMode.Vrm);
        RunToEnd(stage.App, stage.Avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default));
        // Until the file is there, the look's items are shown.
        stage.App.Finish(Engine.App.Frame.Until(() => stage.Avatar.CharacterView is HumanoidCharacterView), withinSeconds: 60);
        stage.App.Frames(2);

        var character = Assert.IsType<HumanoidCharacterView>(stage.Avatar.CharacterView);
        Assert.Equal(1, TestStage.Characters); // its unseen skeleton; the character that was exported is gone
        var hand = character.GetTransform(Bone.LeftHand)!;
        Assert.InRange(hand.Position.Y, 0.5f, 1);

        // The target's height of 1.45 lies above the 0.5 to 1 of the hand at rest, so the range
        // checked next can be met only if the hand follows.
        var raised = new FullIKMotion { LeftHand = new TransformData(new Vector3(-0.3f, 1.45f, 0.1f), Quaternion.Identity) };
        stage.Avatar.Controller.UpdateFullIK(raised);
        stage.App.Frames(2);
        Assert.InRange(hand.Position.Y, 1.3f, 1.6f);

        // Turning the shown character must appear as the root's rotation in the motion that is
        // built from it.
        character.Transform.LocalAngles = new Vector3(0, 40, 0);
        Assert.Equal(40, new FullMotionBuilder(character.Animator).BuildFullMotion(raised)!.RootRotationY, 0.01f);
    }

    [Fact]
    public void The_cache_returns_a_users_file_and_a_user_id_cannot_escape_its_folder()
    {
        using var stage = new TestStage();
        var repository = stage.View.Get<VrmAvatarRepository>();
        stage.View.Get<DebugVrmConfig>().EnableVrmCache = true;
        // The folder "inner" exists so that "inner/../anna" would lead to the real anna.vrm if it
        // were followed. Its refusal thus cannot come from a missing folder.
        var folder = Directory.CreateDirectory(Path.Combine(VrmAvatarRepository.CacheFolder, "inner")).Parent!.FullName;
        File.WriteAllBytes(Path.Combine(folder, "anna.vrm"), [1, 2]);

        Assert.Equal([1, 2], Find("anna", "plain").Result.Data);
        // A refused id comes back as a response with an error, not as an exception.
        Assert.False(Find("inner/../anna", "plain").Ok);
        Assert.Equal(ClientErrorCode.FileRead, Find("..", "mine-vrm").Error.Code);
        repository.ClearCache();
        // GetFiles leaves out folders, so "inner" may remain.
        Assert.Empty(Directory.GetFiles(folder));

        APIResponse<VrmAvatarInfo> Find(string user, string look) =>
            stage.App.Finish(repository.FindVrmAsync(user, new AvatarPartsWithInfo(look, 0, []), default));
    }

    /// <summary>
    /// Most cases make one request to the servers fail; in the last, the archive without entries
    /// leads to missing_file.
    /// </summary>
    [Theory]
    [InlineData("fault policies=500", "unknown")]
    [InlineData("fault partner/status=half", "network_error")]
    [InlineData("fault policies=413", "request_entity_too_large")]
    [InlineData("fault partner/upload=500", "upload_error")]
    [InlineData("fault partner/status=silent", "timeout")]
    [InlineData("well", "missing_file")]
    public void A_failed_upload_ends_and_tells_the_host_why(string behaviour, string reason)
    {
        using var view = TestView.SignIn();
        ConfigurationCdn.Follow(view.Get<AppDataHolder>());
        var accounts = view.Servers.Get<PartnerAccounts>();
        var token = accounts.IssueToken(accounts.SignIn("anna", Path.GetTempPath()))!;
        // Sent after the sign-in and the token, so that the fault meets only the upload.
        view.Servers.Command(behaviour);
        // A zip without entries is only its end record: the signature PK 5 6 and 18 zero bytes, 22
        // in all.
        byte[] emptyZip = [(byte)'P', (byte)'K', 5, 6, .. new byte[18]];

        var host = new Analytics();
        var upload = new ExportService(view.Get<ClusterAvatarRepository>(), host).Upload("anna", token, "ExportAvatar.zip", emptyZip, null, default);
        // The timeout case turns 60 frames at once, so the app's time passes with fewer pauses.
        RunToEnd(view.App, upload, framesAtOnce: reason == "timeout" ? 60 : 1);

        // The caller learns only that the upload failed; the reason is in the one event sent to
        // the host.
        Assert.Equal(ExportService.UploadErrorType.Any, view.App.Finish(upload));
        Assert.Contains($"\"result\":1,\"error\":\"{reason}\"", Assert.Single(host.Events));
    }

    /// <summary>
    /// Pauses 2 ms after each step so that servers and other threads can get on. It sets no limit,
    /// so the task must end by itself.
    /// </summary>
    private static void RunToEnd(TestApp app, Task task, int framesAtOnce = 1)
    {
        while (!task.IsCompleted)
        {
            app.Frames(framesAtOnce);
            Thread.Sleep(2);
        }
        app.Finish(task);
    }

    /// <summary>
    /// An event with a parameter is kept as JSON, which the upload test searches. The others add an
    /// entry too, so Assert.Single would notice them.
    /// </summary>
    private sealed class Analytics : INativeInterfaceOutput
    {
        public List<string> Events { get; } = [];

        public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput) => Events.Add("");

        public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param) => Events.Add(ServerJson.Write(param));

        public void SendTexture(TextureEventOutput output) => Events.Add(output.Name);
    }
}

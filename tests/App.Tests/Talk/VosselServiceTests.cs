namespace Tesmira.Features;

public class VosselServiceTests
{
    [Fact]
    public void Invalid_messages_and_those_of_other_talks_are_ignored()
    {
        using var user = new TestLive();
        var talk = user.Get<VosselService>();
        talk.Start("one");

        Tell(NativeEventInput.Action.NotifyStatus, """{"payload":{"vosselId":"one","guests":[{"pumloId":"ann"}]}}""");
        Tell(NativeEventInput.Action.NotifyStatus, """{"payload":{"vosselId":"two"}}""");
        Tell(NativeEventInput.Action.NotifyStatus, "{}");
        foreach (var state in new[] { "{", "{}", """{"pumloId":"ann"}""", """{"pumloId":"ann","isMiniplayer":true}""" })
            Tell(NativeEventInput.Action.NotifyChatter, state);
        Assert.Equal(["ann"], talk.Vossel.CurrentValue.MemberIds);
        Assert.Equal((true, true), (talk.IsCalling.CurrentValue, talk.GetChatterState("ann").ShouldHideAvatar));
        Tell(NativeEventInput.Action.NotifyChatter, """{"pumloId":"ben"}""");
        Assert.False(talk.IsCalling.CurrentValue);
        Assert.Empty(user.Errors);

        talk.Start("two");
        Assert.Equal((true, default), (talk.IsCalling.CurrentValue, talk.GetChatterState("ann")));
        Tell(NativeEventInput.Action.NotifyStatus, "{");
        Assert.Single(user.Errors);

        void Tell(NativeEventInput.Action action, string json) => user.Hear("Vossel", "json", json, action);
    }
}

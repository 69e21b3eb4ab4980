/*
 * Sends messages to VosselService as the host would and checks which of them change the current
 * talk, and which of them report an error.
 */
namespace Tesmira.Features;

public class VosselServiceTests
{
    [Fact]
    public void Invalid_messages_and_those_of_other_talks_do_not_change_a_talk()
    {
        using var user = new TestLive();
        var talk = user.Get<VosselService>();
        talk.Start("one");

        SendFromHost(NativeEventInput.Action.NotifyStatus, """{"payload":{"vosselId":"one","guests":[{"pumloId":"ann"}]}}""");
        // Neither the status of another talk nor one without a payload may remove ann from talk
        // one.
        SendFromHost(NativeEventInput.Action.NotifyStatus, """{"payload":{"vosselId":"two"}}""");
        SendFromHost(NativeEventInput.Action.NotifyStatus, "{}");
        foreach (var state in new[] { "{", "{}", """{"pumloId":"ann"}""", """{"pumloId":"ann","isMiniplayer":true}""" })
            SendFromHost(NativeEventInput.Action.NotifyChatter, state);
        Assert.Equal(["ann"], talk.Vossel.CurrentValue.MemberIds);
        Assert.Equal((true, true), (talk.IsCalling.CurrentValue, talk.GetChatterState("ann").ShouldHideAvatar));
        // Messages about ann left IsCalling on. One about ben, who is not in the guest list, ends
        // it.
        SendFromHost(NativeEventInput.Action.NotifyChatter, """{"pumloId":"ben"}""");
        Assert.False(talk.IsCalling.CurrentValue);
        Assert.Empty(user.Errors);

        talk.Start("two");
        // A new talk is calling again and has forgotten ann's state.
        Assert.Equal((true, default), (talk.IsCalling.CurrentValue, talk.GetChatterState("ann")));
        // A broken status is reported as an error, whereas the broken chatter state above was
        // dropped silently.
        SendFromHost(NativeEventInput.Action.NotifyStatus, "{");
        Assert.Single(user.Errors);

        void SendFromHost(NativeEventInput.Action action, string json) => user.SendFromHost("Vossel", "json", json, action);
    }
}

namespace Tesmira.Workshop;

/// <summary>The journeys of one user. Those of several are <see cref="MeetingTests"/> and <see cref="PartyTests"/>.</summary>
public sealed class JourneyTests
{
    public static TheoryData<string> Journeys => SteppedJourney.Find(static lines => !JourneyFile.NeedsRealTime(lines));

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public async Task The_program_takes_the_journey(string journey)
    {
        using var slot = await WorkshopSlots.TakeForJourneyAsync(SteppedJourney.LinesOf(journey).Count);
        await SteppedJourney.TakeAsync(journey, SharedClock.SingleSpeed);
    }
}

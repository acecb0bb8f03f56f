#pragma once

#include <string>
#include <vector>

#include "host/Enums.h"
#include "host/Names.h"

class FeatureMultipleBodyParameters;

namespace QOR {

class TestDataCallbackHandler;

// The host's answers that hold for the whole process: settings, callbacks, stopping, and the channels that tests
// listen to. The unit asks; a program that plays the host sets.
class StaticData {
 public:
  using AlternateBodyCallback = void (*)(int body, int& alternate);
  using AlternateEntitiesCallback = void (*)(const Array<int>& entities, int kernelClass,
                                             Array<Array<int>>& alternates);
  using TargetEntitiesCallback = void (*)(const Array<int>& entities, int kernelClass, Array<int>& targets);
  using RigidFeatureCallback = int (*)(int identifier, FeatureMultipleBodyParameters* parameters);
  using JournalFeatureRemoveCallback = bool (*)(int interaction, bool after);
  using PreConfigureFindingEndCallback = void (*)();
  using LoadLibraryCallback = void* (*)(const char*, const char*);

 private:
  struct Settings {
    bool isJournalling = false;
    bool brentaJournalling = false;
    std::string brentaJournalPrefix;
    int brentaJournalIndex = 0;
    bool brentaJournalForceBXJournal = false;
    bool brentaJournalIncludeSession = false;
    bool isVerbodyKYMJournalling = false;
    bool quaSenJournalling = false;
    std::string quaSenJournalPrefix;
    int quaSenJournalIndex = 0;

    AlternateBodyCallback getAlternateBody = nullptr;
    AlternateEntitiesCallback getAlternateEntities = nullptr;
    TargetEntitiesCallback getTargetEntities = nullptr;
    RigidFeatureCallback getRigidFeatureOnOriginalBody = nullptr;
    JournalFeatureRemoveCallback journalFeatureRemove = nullptr;
    PreConfigureFindingEndCallback preConfigureFindingEnd = nullptr;
    LoadLibraryCallback loadLibrary = nullptr;

    bool countBXArgumentErrors = false;
    bool countBXOtherErrors = false;
    int cornerCPFAttDefForFiltering = 0;
    bool allowMultipleInteractions = false;
    bool checkArgumentsDefault = true;
    bool tryOpeningFileMultipleTimes = false;

    TestDataCallbackHandler* testDataCallbackHandler = nullptr;
    bool currentTestNameIsAvailable = false;
    std::string currentTestName;
    std::string currentTestLocation;
    bool currentTestIsPassing = true;
    bool collectTestAttributeData2DMode = false;
    std::string testAttributeExportFilename;
  };
  static Settings settings_;

 public:
  // Puts every setting back to its default, and takes back a wish to stop.
  static void Reset();

#define QOR_SETTING(Type, Name, member)                \
  static Type Get##Name() { return settings_.member; } \
  static void Set##Name(Type value) { settings_.member = value; }
#define QOR_TEXT(Name, member)                                        \
  static const char* Get##Name() { return settings_.member.c_str(); } \
  static void Set##Name(const std::string& value) { settings_.member = value; }

  // Journals. Without `IsJournalling`, the unit writes them to the temporary directory.
  static bool IsJournalling() { return settings_.isJournalling; }
  static void SetIsJournalling(bool value) { settings_.isJournalling = value; }
  static bool IsVerbodyKYMJournalling() { return settings_.isVerbodyKYMJournalling; }
  static void SetIsVerbodyKYMJournalling(bool value) { settings_.isVerbodyKYMJournalling = value; }
  QOR_SETTING(bool, BrentaJournalling, brentaJournalling)  // one report for each kernel or toolkit call
  QOR_TEXT(BrentaJournalPrefix, brentaJournalPrefix)
  QOR_SETTING(int, BrentaJournalIndex, brentaJournalIndex)  // the unit moves it on
  QOR_SETTING(bool, BrentaJournalForceBXJournal, brentaJournalForceBXJournal)
  QOR_SETTING(bool, BrentaJournalIncludeSession, brentaJournalIncludeSession)
  QOR_SETTING(bool, QuaSenJournalling, quaSenJournalling)
  QOR_TEXT(QuaSenJournalPrefix, quaSenJournalPrefix)
  QOR_SETTING(int, QuaSenJournalIndex, quaSenJournalIndex)

  // A host may keep a second copy of a body and edit that one. No callback: it has no alternates.
  QOR_SETTING(AlternateBodyCallback, GetAlternateBodyCallback, getAlternateBody)
  QOR_SETTING(AlternateEntitiesCallback, GetAlternateEntitiesCallback, getAlternateEntities)
  QOR_SETTING(TargetEntitiesCallback, GetTargetEntitiesCallback, getTargetEntities)
  QOR_SETTING(RigidFeatureCallback, RigidFeatureOnOriginalBodyCallback, getRigidFeatureOnOriginalBody)
  // The alternates of one entity, none without a callback.
  static void GetAlternateEntities(int entity, int kernelClass, std::vector<int>& alternates);
  // The feature with this identifier on the original body.
  static int GetRigidFeatureTagOnOriginalBody(int identifier, FeatureMultipleBodyParameters* parameters);

  // Called before and after features are removed.
  QOR_SETTING(JournalFeatureRemoveCallback, JournalFeatureRemoveCallback2, journalFeatureRemove)
  // Called once the second configure algorithm has prepared its selection.
  QOR_SETTING(PreConfigureFindingEndCallback, PreConfigureFindingEndCallback, preConfigureFindingEnd)
  QOR_SETTING(LoadLibraryCallback, LoadLibraryCallback, loadLibrary)

  QOR_SETTING(bool, CountBXArgumentErrors, countBXArgumentErrors)
  QOR_SETTING(bool, CountBXOtherErrors, countBXOtherErrors)
  QOR_SETTING(int, CornerCPFAttDefForFiltering, cornerCPFAttDefForFiltering)  // 0: no filter
  QOR_SETTING(bool, AllowMultipleInteractions, allowMultipleInteractions)
  QOR_SETTING(bool, CheckArgumentsDefault, checkArgumentsDefault)
  QOR_SETTING(bool, TryOpeningFileMultipleTimes, tryOpeningFileMultipleTimes)
  // A body id for snapshots that this process has not used yet.
  static int UseNextBodyId();

  // Stopping. The unit tells where it is; where it can stop, `abort` becomes true when the user has asked for it,
  // and is never set back: callers hand one flag from place to place.
  static void SetCodePositionReached(int position);
  static void SetAbortableCodePositionReached(int position, bool& abort);
  // The same, for who keeps no flag.
  static bool IsStoppedAt(int position) {
    bool abort = false;
    SetAbortableCodePositionReached(position, abort);
    return abort;
  }
  // From any thread. Holds until it is taken back, before the next operation.
  static void RequestAbort();
  static void ClearAbort();
  // Asks when the position is reached; 0 for none.
  static void AbortAt(int position);
  // Every position reached is added to the list; null for none.
  static void RecordPositions(std::vector<int>* positions);

  // A heavy toolkit call runs with the first held, and is not made when it cannot be had. Both may be locked
  // again by the thread that holds them.
  static bool TryLockHeavyweightMutex();
  static void UnlockHeavyweightMutex();
  static void LockAbortMutex();
  static void UnlockAbortMutex();

  // What a running test hears and says.
  QOR_SETTING(TestDataCallbackHandler*, TestDataCallbackHandler, testDataCallbackHandler)
  static void ReportInfoTrueInTest(int infoType, const std::vector<std::string>& texts = {});
  static void ReportOperationCalledInTest(const char* name);
  static void ReportOperationConfiguredInTest(OperationType type);
  static void ReportConfigureFoundDataInTest(int foundDataType, bool foundByGeometricFind);
  QOR_SETTING(bool, CurrentTestNameIsAvailable, currentTestNameIsAvailable)
  QOR_TEXT(CurrentTestName, currentTestName)
  QOR_TEXT(CurrentTestLocation, currentTestLocation)
  QOR_SETTING(bool, CurrentTestIsPassing, currentTestIsPassing)
  QOR_SETTING(bool, CollectTestAttributeData2DMode, collectTestAttributeData2DMode)  // true silences most attributes
  QOR_TEXT(TestAttributeExportFilename, testAttributeExportFilename)

  // How two interactions differ, a line for each difference.
  static void ResetComparisonError();
  static void AddToComparisonError(const char* line);
  static const char* GetComparisonError();

#undef QOR_SETTING
#undef QOR_TEXT
};

// Hears what the unit did while a test runs.
class TestDataCallbackHandler {
 public:
  // The texts that come with some of them stand in the comments.
  enum TestInfoType : int {
    Configured,
    LateRulesRun,
    UserDefinedRule,
    OtherRule,
    Offsets,
    Reblends,
    DependentChamfers,
    PositioningReferences,
    LaminarEdgeControls,
    TangentFromTangent,
    TangentFromTangentSecond,
    TangentFromTangentThird,
    ClassBasedFind,
    EndData,
    AdaptiveLift,
    BlendRadiusChange,
    CacheCounters,          // 13 counters
    FaceTransformCounters,  // 11 counters
    OneGeometryReplaced,
    OffsetBond,
    StageSeconds,  // 4 times
    SmallChanges,  // 6 counters
    RuleStatus,
    Profiles,
    ThreeDSketches
  };

  virtual ~TestDataCallbackHandler() = default;
  virtual void ReportInfoTrue(int infoType, const std::vector<std::string>& texts) = 0;
  virtual void ReportOperationCalled(const char* name) = 0;
  virtual void ReportOperationConfigured(OperationType type) = 0;
  virtual void ReportConfigureFoundData(int foundDataType, bool foundByGeometricFind) = 0;
};

}  // namespace QOR
